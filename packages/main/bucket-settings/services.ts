import type { AwsServices, S3ClientManager } from '../connections/index.ts';
import type { KnowsHalfUploads } from '../s3/half-uploads/ownedUploads.ts';
import type { KnowsMirrors } from '../s3/places/mirrors.ts';
import type { TransferJournal } from '../transfers/index.ts';
import type { LifecycleIndex } from './lifecycle/cost-preview/lifecycleCandidates.ts';

/** What the settings of buckets and objects need of the program. */
export interface BucketSettingsServices extends AwsServices {
  clients: S3ClientManager;
  work: KnowsMirrors & KnowsHalfUploads;
  transferJournal: Pick<TransferJournal, 'recordRestoreQueue'>;
  /** Nothing for a bucket that is not in the local index. */
  findLifecycleIndex?(bucketName: string): LifecycleIndex | undefined;
}
