import type { RequestRegistry } from '@corvane/shell';
import type { BucketSettingsServices } from '../services.ts';
import { registerBulkTags } from './bulk/registerBulkTags.ts';

export function registerTags(requests: RequestRegistry, services: BucketSettingsServices): void {
  registerBulkTags(requests, services);
}
