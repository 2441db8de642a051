import type { RequestRegistry } from '@corvane/shell';
import type { BucketSettingsServices } from '../services.ts';

export function registerGovernance(_requests: RequestRegistry, _services: BucketSettingsServices): void {}
