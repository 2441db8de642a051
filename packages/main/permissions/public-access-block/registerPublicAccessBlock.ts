import type { RequestRegistry } from '@corvane/shell';
import type { PermissionsServices } from '../services.ts';

export function registerPublicAccessBlock(_requests: RequestRegistry, _services: PermissionsServices): void {}
