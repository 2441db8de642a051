import {
  type EmptyingCounts,
  emptyBucketEvents,
  emptyBucketRequests,
} from '@corvane/bridge/objects/emptyBucket.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded, failureOf, refuse } from '../../answer.ts';
import { push, registerHandlers } from '../../bridge.ts';
import { codedError } from '../../codedError.ts';
import { holdClient } from '../../connections/index.ts';
import { isFilled } from '../../inputs.ts';
import { logged } from '../../loggedHandlers.ts';
import type { BucketServices } from '../registerBuckets.ts';
import { deleteBucket } from './deleteBucket.ts';
import { describeEmptyBucketFailure } from './describeEmptyBucketFailure.ts';
import { emptyBucketObjects } from './emptyBucketObjects.ts';
import { runEmptyBucket } from './runEmptyBucket.ts';

type Services = Pick<BucketServices, 'clients' | 'identity' | 'getMainWindow'>;

/** Answers the window's requests to empty and to delete buckets. */
export function registerEmptyBucket(requests: RequestRegistry, services: Services): void {
  const report = (bucketName: string, counts: EmptyingCounts) =>
    push(services.getMainWindow()?.page, emptyBucketEvents.onEmptyBucketProgress, { bucketName, ...counts });

  const handlers = logged<typeof emptyBucketRequests>({
    async emptyBucket({ bucketName: name, abortMultipartUploads }) {
      if (!isFilled(name)) return refuse('bucketName is required.');
      const bucketName = name.trim();
      let counts: EmptyingCounts = { deleted: 0, abortedUploads: 0 };
      try {
        const reply = await runEmptyBucket(holdClient(services), bucketName, {
          abortMultipartUploads: abortMultipartUploads === true,
          onProgress(now) {
            counts = now;
            report(bucketName, counts);
          },
        });
        const { deleted, abortedUploads } = counts;
        console.log(
          `[IPC emptyBucket] ${bucketName}: ${deleted} deleted, ${abortedUploads} upload(s) aborted.`,
        );
        return reply;
      } catch (error) {
        return { ...failureOf(error, 'Unknown error emptying bucket.'), ...counts };
      }
    },

    async deleteBucket({ bucketName: name, forceEmpty }) {
      if (!isFilled(name)) return refuse('bucketName is required.');
      const bucketName = name.trim();
      return await answerCoded('Unknown error deleting bucket.', async () => {
        const client = holdClient(services);
        if (forceEmpty === true) {
          const emptied = await emptyBucketObjects(client, bucketName, (deleted) =>
            report(bucketName, { deleted, abortedUploads: 0 }),
          );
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
