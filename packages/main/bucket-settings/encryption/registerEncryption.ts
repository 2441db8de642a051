import type { RequestRegistry } from '@corvane/shell';
import type { BucketSettingsServices } from '../services.ts';

export function registerEncryption(_requests: RequestRegistry, _services: BucketSettingsServices): void {}
