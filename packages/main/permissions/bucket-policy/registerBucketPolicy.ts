import type { RequestRegistry } from '@corvane/shell';
import type { PermissionsServices } from '../services.ts';

export function registerBucketPolicy(_requests: RequestRegistry, _services: PermissionsServices): void {}
