/*
 * Answers two requests, for one object and for all behind a prefix. Each handler checks its input,
 * takes hold of the credentials and passes the work on, and answer turns what is thrown into a
 * reply. The prefix copy is also held against other work in progress before it lists anything, and
 * pushes its progress to the window.
 */
import {
  crossBucketCopyProgress,
  crossBucketCopyRequests,
} from '@corvane/bridge/two-panes/crossBucketCopy.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdCredentials } from '../../connections/index.ts';
import { answer } from '../../requests/answer.ts';
import { push, registerHandlers } from '../../requests/bridge.ts';
import { isFilled, isKey, isText, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { placeOf } from '../../s3/places/jobPlaces.ts';
import { refuseMeeting } from '../../s3/places/refuseMeeting.ts';
import type { TwoPaneServices } from '../twoPaneServices.ts';
import { copyOneObjectVerified } from './copyOneObjectVerified.ts';
import { copyPrefix } from './copyPrefix.ts';

type Services = Pick<TwoPaneServices, 'clients' | 'identity' | 'work' | 'getMainWindow'>;

/** Answers the requests to copy objects from one bucket to another. */
export function registerCopies(requests: RequestRegistry, services: Services): void {
  const handlers = logged<typeof crossBucketCopyRequests>({
    tier4CrossBucketCopy: (copy) =>
      answer('CopyObject failed', async () => {
        const { sourceBucket, sourceKey, destBucket, destKey } = copy;
        // A key has to pass isKey, whereas the prefixes below need only be text: an empty one
        // stands for the whole bucket.
        const isComplete = [sourceBucket, destBucket].every(isFilled) && [sourceKey, destKey].every(isKey);
        requireInput(isComplete, 'Both buckets and both keys are required.');
        // One client does for the whole copy here. The prefix copy gets the function instead, and
        // asks it for a client for each object.
        await copyOneObjectVerified(holdCredentials(services)(), copy);
        return {};
      }),

    async tier4CrossBucketCopyPrefix(copy) {
      const reply = await answer('The objects could not be listed.', async () => {
        const { sourceBucket, sourcePrefix, destBucket, destPrefix } = copy;
        const isComplete =
          [sourceBucket, destBucket].every(isFilled) && [sourcePrefix, destPrefix].every(isText);
        requireInput(isComplete, 'Both buckets and both prefixes are required.');
        const client = holdCredentials(services);
        // This has to be awaited before copyPrefix starts, since what it throws is what keeps the
        // copy from beginning. The source counts as taken from, the destination as brought to.
        await refuseMeeting(services.work, {
          takes: [placeOf(services, sourceBucket, sourcePrefix)],
          brings: [placeOf(services, destBucket, destPrefix)],
        });
        // The window is looked up anew for each event, as it may be gone by then.
        return await copyPrefix(client, copy, (progress) =>
          push(services.getMainWindow()?.page, crossBucketCopyProgress, progress),
        );
      });
      // A failed answer has only its error, so the counts and lists are filled in for a window
      // that reads them either way.
      return reply.success ? reply : { ...reply, copied: 0, failed: 0, copiedKeys: [], failedKeys: [] };
    },
  });
  registerHandlers(requests, crossBucketCopyRequests)(handlers);
}
