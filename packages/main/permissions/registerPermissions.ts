import type { RequestRegistry } from '@corvane/shell';
import { registerDiagnosis } from './diagnosis/registerDiagnosis.ts';
import type { PermissionsServices } from './services.ts';

/** Answers the window's requests for who may do what with a bucket. */
export function registerPermissions(requests: RequestRegistry, services: PermissionsServices): void {
  registerDiagnosis(requests, services);
}
