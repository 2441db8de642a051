import { groups } from '@corvane/bridge/api.ts';
import { bucketSettingsRequests } from '@corvane/bridge/bucket-settings/requests.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import type { RestoreNews } from '../transfers/index.ts';
import { registerBucketSettings } from './registerBucketSettings.ts';

/** For tests: what the window has for the settings of buckets and objects, over a session. */
export class TestBucketSettings extends TestSession {
  readonly api = {
    ...clientOf(this.registry, bucketSettingsRequests),
    bulkTagging: clientOf(this.registry, groups.bulkTagging),
    bulkObjectGovernance: clientOf(this.registry, groups.bulkObjectGovernance),
    glacier: clientOf(this.registry, groups.glacier),
  };
  /** What the Transfers panel hears of restores. */
  readonly restores: RestoreNews[] = [];

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    registerBucketSettings(this.registry, {
      ...this,
      transferJournal: { recordRestoreQueue: (restore: RestoreNews) => void this.restores.push(restore) },
    });
  }
}
