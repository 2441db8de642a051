import { prepareDestinationBucket, removeEmptiedBucket } from '../buckets/migrateBucket.ts';
import { startManagedJob } from '../buckets/startManagedJob.ts';
import { listHistories, readHistory } from '../histories/listHistories.ts';
import { transferHistory } from '../histories/transferHistory.ts';
import { transferObject } from '../object/transferObject.ts';
import { dropUploads } from '../object/uploads.ts';
import { preflight } from '../preflight/preflight.ts';
import { requireTransfer } from '../preflight/transferRules.ts';

/** What a job is made of. Tests may put something else in the place of each. */
export const transferWork = {
  requireTransfer,
  preflight,
  prepareDestinationBucket,
  startManagedJob,
  listHistories,
  readHistory,
  transferHistory,
  transferObject,
  dropUploads,
  removeEmptiedBucket,
};

export type TransferWork = typeof transferWork;
