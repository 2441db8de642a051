/*
 * Registers the archive requests: restoring one object or many, telling how a restore stands, and
 * listing what may need one. Each handler checks its input before it asks for a client, and
 * failures become coded answers. The two restoring requests also look up the bucket's Region and
 * then write their outcomes to the transfer journal.
 */
import { HeadObjectCommand } from '@aws-sdk/client-s3';
import { glacierRequests } from '@corvane/bridge/bucket-settings/archive.ts';
import type { RequestRegistry } from '@corvane/shell';
import { describeS3ReadError, holdClient } from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { answerRun } from '../../requests/changeEach.ts';
import { isFilled, isKey, requireInput, requireObjects } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { tellProgress } from '../../requests/tellProgress.ts';
import type { BucketSettingsServices } from '../services.ts';
import { listRestorableObjects } from './listRestorableObjects.ts';
import { checkChoice, toRestoreRequest } from './restoreChoice.ts';
import { restoreObject } from './restoreObject.ts';
import { type RestoreOutcome, restoreObjects } from './restoreObjects.ts';
import { restoreStatusOf } from './restoreStatus.ts';

/** Answers the requests that bring objects back from the archive. What is asked for stands in the Transfers panel. */
export function registerArchive(requests: RequestRegistry, services: BucketSettingsServices): void {
  const { clients, transferJournal } = services;
  // Gives a getter, not a client. Code that calls it again before each request stops with this
  // message once the connection has changed.
  const hold = () =>
    holdClient(services, 'Connection changed while restoring. Retry with the current profile.');
  /** Finds the bucket first: the rows of one object are told by its Region. */
  const openRows = async (bucket: string, tier: string) => {
    const region = await clients.findRegionOf(bucket);
    return (restore: RestoreOutcome) =>
      transferJournal.recordRestoreQueue({ ...restore, bucket, region, tier });
  };

  const handlers = logged<typeof glacierRequests>({
    initiateRestore: ({ bucketName, key, versionId, ...chosen }) =>
      answerCoded('Restore failed', async () => {
        requireInput(isFilled(bucketName), 'bucketName is required', 'ValidationError');
        requireInput(isKey(key), 'key is required', 'ValidationError');
        // Only the single restore repeats the wrong tier in its message; the bulk one leaves that
        // part out.
        const choice = checkChoice(chosen, ` (got ${chosen.tier})`);
        // Taken before the first await, so that a change of sign-in during the Region lookup is
        // noticed and the restore is not sent with other credentials.
        const client = hold();
        // Comes before the restore: if the Region cannot be found, the request fails with nothing
        // started, and no running restore is left without a row.
        const note = await openRows(bucketName, choice.tier);
        const status = await restoreObject(client(), {
          Bucket: bucketName,
          Key: key,
          VersionId: versionId || undefined,
          RestoreRequest: toRestoreRequest(choice),
        });
        // Reached only when S3 has accepted the request, since a refusal throws past it.
        note({ key, status });
        // The checked choice is spread, not the input, so `days` is in the answer only for a
        // Glacier restore.
        return { bucketName, key, ...choice, alreadyRestored: status === 'already-restored' };
      }),

    getRestoreStatus: ({ bucketName, key, versionId }) =>
      answerCoded('Unable to read object metadata', async () => {
        const isNamed = isFilled(bucketName) && isKey(key);
        requireInput(isNamed, 'bucketName and key are required', 'ValidationError');
        const command = new HeadObjectCommand({
          Bucket: bucketName,
          Key: key,
          VersionId: versionId || undefined,
        });
        // The first call takes hold of the connection, the second gives the client.
        const head = await hold()()
          .send(command)
          .catch((failure) => {
            // The failure is put into words here and thrown again with its code, for `answerCoded`
            // to turn into the answer.
            const { code, error } = describeS3ReadError(failure, 'Unable to read object metadata');
            throw codedError(code, error);
          });
        // S3 leaves the storage class out of its answer for objects in Standard.
        const { StorageClass: storageClass = 'STANDARD' } = head;
        return { bucketName, key, storageClass, restore: restoreStatusOf(head) };
      }),

    initiateBulkRestore: answerRun(async ({ bucketName, keys, runId, ...chosen }, event) => {
      // The bucket and keys are checked before the choice, so a request with faults in both is
      // told of the former.
      requireObjects({ bucketName, keys });
      const choice = checkChoice(chosen);
      const client = hold();
      const note = await openRows(bucketName, choice.tier);
      const onProgress = tellProgress(event, runId);
      return await restoreObjects(client, { bucketName, keys }, choice, { note, onProgress });
    }),

    listRestorableObjects: (input) =>
      answerCoded('Failed to list restorable objects', () => {
        requireInput(isFilled(input.bucketName), 'bucketName is required', 'ValidationError');
        // The getter itself is passed on, so the connection is checked again for each page of the
        // listing.
        return listRestorableObjects(hold(), input);
      }),
  });
  registerHandlers(requests, glacierRequests)(handlers);
}
