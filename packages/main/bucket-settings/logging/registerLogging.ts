import type { RequestRegistry } from '@corvane/shell';
import type { BucketSettingsServices } from '../services.ts';

export function registerLogging(_requests: RequestRegistry, _services: BucketSettingsServices): void {}
