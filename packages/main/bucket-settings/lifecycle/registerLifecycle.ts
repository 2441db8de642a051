import type { RequestRegistry } from '@corvane/shell';
import type { BucketSettingsServices } from '../services.ts';

export function registerLifecycle(_requests: RequestRegistry, _services: BucketSettingsServices): void {}
