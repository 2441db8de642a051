/*
 * Restores many objects through `changeEach`, eight at a time, and counts the two kinds of success
 * itself. Every object that S3 accepts or refuses is also reported through `note`, while errors
 * are thrown on so that `changeEach` can gather them as failures.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { type BulkRestoreOutcome, settledRestoreCodes } from '@corvane/bridge/bucket-settings/archive.ts';
import type { ObjectKeys } from '@corvane/bridge/bucket-settings/bulk.ts';
import { hasCode, httpStatusOf } from '../../errors/awsErrors.ts';
import { failureOf } from '../../requests/answer.ts';
import { changeEach } from '../../requests/changeEach.ts';
import type { RestoreNews } from '../../transfers/index.ts';
import { type CheckedChoice, toRestoreRequest } from './restoreChoice.ts';
import { restoreObject } from './restoreObject.ts';

/** What S3 has said to the request for one object. */
export type RestoreOutcome = Pick<RestoreNews, 'key' | 'status' | 'error'>;

const otherwise = 'Restore failed';

/** Asks S3 to restore the current versions of many objects. `note` hears each answer at once. */
export async function restoreObjects(
  client: () => S3Client,
  { bucketName, keys }: ObjectKeys,
  choice: CheckedChoice,
  { note, onProgress }: { note: (outcome: RestoreOutcome) => void; onProgress: (done: number) => void },
): Promise<BulkRestoreOutcome> {
  const RestoreRequest = toRestoreRequest(choice);
  // The names are exactly the statuses that `restoreObject` returns, which lets the count be
  // raised by status.
  const counts = { initiated: 0, 'already-restored': 0 };
  const targets = keys.map((key) => ({ key }));
  const { success, failed } = await changeEach(
    targets,
    { lanes: 8, otherwise, onProgress },
    async ({ key }) => {
      try {
        // The client is asked for anew for each object, so the rest of a run fails unsent once the
        // connection has changed.
        const status = await restoreObject(client(), { Bucket: bucketName, Key: key, RestoreRequest });
        counts[status]++;
        note({ key, status });
      } catch (error) {
        // Has to come before the test for a status: these refusals have one too, and would
        // otherwise be noted as failed.
        if (hasCode(error, ...settledRestoreCodes)) note({ key, status: 'settled' });
        // Without an answer, nobody knows whether S3 has begun.
        else if (httpStatusOf(error))
          note({ key, status: 'failed', error: failureOf(error, otherwise).error });
        // Thrown on even after a settled note, so the key still appears in `failed` with its code.
        throw error;
      }
    },
  );
  return {
    success,
    initiatedCount: counts.initiated,
    alreadyRestoredCount: counts['already-restored'],
    failed,
  };
}
