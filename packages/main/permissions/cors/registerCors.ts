import type { RequestRegistry } from '@corvane/shell';
import type { PermissionsServices } from '../services.ts';

export function registerCors(_requests: RequestRegistry, _services: PermissionsServices): void {}
