import { groups } from '@corvane/bridge/api.ts';
import { bucketSettingsRequests } from '@corvane/bridge/bucket-settings/requests.ts';
import type { RestoreQueueEntry } from '@corvane/bridge/transfers/transferList.ts';
import { clientOf } from '../testClient.ts';
import { TestSession } from '../testSession.ts';
import { registerBucketSettings } from './registerBucketSettings.ts';

type Restore = Omit<RestoreQueueEntry, 'id' | 'updatedAt'>;

/** For tests: what the window has for the settings of buckets and objects, over a session. */
export class TestBucketSettings extends TestSession {
  readonly api = {
    ...clientOf(this.registry, bucketSettingsRequests),
    bulkTagging: clientOf(this.registry, groups.bulkTagging),
    bulkObjectGovernance: clientOf(this.registry, groups.bulkObjectGovernance),
    glacier: clientOf(this.registry, groups.glacier),
  };
  /** The rows of the Transfers panel. */
  readonly restores: Restore[] = [];

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    registerBucketSettings(this.registry, {
      ...this,
      transferJournal: { recordRestoreQueue: (restore: Restore) => void this.restores.push(restore) },
    });
  }
}
