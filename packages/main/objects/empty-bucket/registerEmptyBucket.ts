/*
 * Answers two requests from the window: one empties a bucket, the other deletes it, after emptying
 * it first if told to. Both trim the name, refuse a blank one and take hold of the connection in
 * use before they touch the bucket. Before objects are deleted, they also check that no other work
 * meets the run there. Progress goes out as events while a run lasts, and the reply comes once at
 * its end.
 */
import {
  type EmptyingCounts,
  emptyBucketEvents,
  emptyBucketRequests,
} from '@corvane/bridge/objects/emptyBucket.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient, isSameOwner } from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { answerCoded, failureOf, refuse } from '../../requests/answer.ts';
import { push, registerHandlers } from '../../requests/bridge.ts';
import { isFilled } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { refuseMeeting } from '../../s3/places/refuseMeeting.ts';
import type { BucketServices } from '../bucketServices.ts';
import { deletionOfFolders } from '../deletion/findUnfinishedWork.ts';
import { deleteBucket } from './deleteBucket.ts';
import { describeEmptyBucketFailure } from './describeEmptyBucketFailure.ts';
import { emptyBucketObjects } from './emptyBucketObjects.ts';
import { runEmptyBucket } from './runEmptyBucket.ts';

type Services = Pick<BucketServices, 'clients' | 'identity' | 'work' | 'getMainWindow'>;

/** Answers the window's requests to empty and to delete buckets. */
export function registerEmptyBucket(requests: RequestRegistry, services: Services): void {
  /** Tells the window how far the bucket is, until somebody else signs in, who may have another of its name. */
  const reportOn = (bucketName: string) => {
    // The owner is fixed when the run begins and compared anew at each report. Without an owner at
    // the start nothing is reported.
    const owner = services.identity.currentOwner();
    return (counts: EmptyingCounts) => {
      if (!owner || !isSameOwner(owner, services.identity.currentOwner())) return;
      const page = services.getMainWindow()?.page;
      push(page, emptyBucketEvents.onEmptyBucketProgress, { bucketName, ...counts });
    };
  };

  // The answer is not looked at by either handler, so only a rejection stops a run. It has to be
  // awaited before the first deletion.
  const refuseWhileUsed = (bucketName: string) =>
    refuseMeeting(services.work, deletionOfFolders(services, bucketName, ['']));

  const handlers = logged<typeof emptyBucketRequests>({
    async emptyBucket({ bucketName: name, abortMultipartUploads }, { frame }) {
      if (!isFilled(name)) return refuse('bucketName is required.');
      const bucketName = name.trim();
      const report = reportOn(bucketName);
      // Declared outside the `try` so that the `catch` can use it: a run that fails after 2000
      // deletions still answers `deleted: 2000`.
      let counts: EmptyingCounts = { deleted: 0, abortedUploads: 0 };
      try {
        // The connection in use now may have a bucket of that name, too: nobody is told to try again there.
        const held = holdClient(services, 'You have switched to another connection meanwhile.');
        // Called before each request, so a reload ends the run before its next request and not
        // only at its end.
        const client = () => {
          // The new page does not know of the run, and would let the user upload what this then deletes.
          if (frame?.detached) throw codedError('WindowReloaded', 'The window was loaded again.');
          return held();
        };
        await refuseWhileUsed(bucketName);
        const reply = await runEmptyBucket(client, bucketName, {
          abortMultipartUploads: abortMultipartUploads === true,
          onProgress(now) {
            counts = now;
            report(counts);
          },
        });
        const { deleted, abortedUploads } = counts;
        console.log(
          `[IPC emptyBucket] ${bucketName}: ${deleted} deleted, ${abortedUploads} upload(s) aborted.`,
        );
        return reply;
      } catch (error) {
        // `counts` holds the last progress heard, so a failure also tells what is already gone for
        // good.
        return { ...failureOf(error, 'Unknown error emptying bucket.'), ...counts };
      }
    },

    async deleteBucket({ bucketName: name, forceEmpty }) {
      if (!isFilled(name)) return refuse('bucketName is required.');
      const bucketName = name.trim();
      return await answerCoded('Unknown error deleting bucket.', async () => {
        const client = holdClient(services);
        // Only `true` itself empties the bucket. With any other value the deletion is tried as it
        // is, and S3 refuses it for a bucket that still holds objects.
        if (forceEmpty === true) {
          await refuseWhileUsed(bucketName);
          const report = reportOn(bucketName);
          const emptied = await emptyBucketObjects(client, bucketName, (deleted) =>
            report({ deleted, abortedUploads: 0 }),
          );
          // One refused object is enough to keep the bucket. The first refusal lends its code to
          // the failure, and `deleteBucket` is not reached.
          if (emptied.failed)
            throw codedError(
              emptied.errors[0]?.code || 'EmptyBucketIncomplete',
              describeEmptyBucketFailure(emptied),
            );
        }
        await deleteBucket(client, bucketName);
        return {};
      });
    },
  });
  registerHandlers(requests, emptyBucketRequests)(handlers);
}
