/*
 * Answers the requests to search keys across buckets, to end such a search, and to list the
 * buckets. One LatestRequest is shared by the first two, so at most one search per registration
 * goes on. The client is passed to searchBuckets as a function, which that calls for each page and
 * again after an error, to tell a failed bucket from a search that has ended.
 */
import { bucketSearchRequests } from '@corvane/bridge/objects/bucketSearch.ts';
import type { RequestRegistry } from '@corvane/shell';
import {
  holdCredentials,
  LatestRequest,
  listBucketNames,
  listBuckets,
  type SignedIn,
} from '../../connections/index.ts';
import { answer } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, isKey, isListOf, numberWithin, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { searchBuckets } from './searchBuckets.ts';

const resultLimit = numberWithin(1, Number.POSITIVE_INFINITY, Math.trunc);

/** Answers the window's requests to search the keys of all buckets, and to list these. */
export function registerBucketSearch(requests: RequestRegistry, services: SignedIn): void {
  const latest = new LatestRequest('SearchEnded', 'The search was ended.');

  const handlers = logged<typeof bucketSearchRequests>({
    tier4SearchAcrossBuckets: ({ pattern, bucketNames = [], maxResultsPerBucket }) =>
      answer('The search failed.', async () => {
        // Comes before the checks, so a request with bad input ends the running search too.
        latest.begin();
        requireInput(isKey(pattern), 'pattern is required.');
        requireInput(isListOf(isFilled)(bucketNames), 'bucketNames must be a list of names.');
        const getClient = holdCredentials(services);
        // An empty list means the same as none: all buckets.
        const names = bucketNames.length ? bucketNames : await listBucketNames(getClient());
        // A limit of 0 is treated as not given, as || turns it into undefined.
        return await searchBuckets(getClient, names, {
          pattern,
          maxResultsPerBucket: resultLimit(maxResultsPerBucket || undefined, 50),
        });
      }),
    tier4EndSearch() {
      latest.end();
      return { success: true };
    },
    tier4ListAllBuckets: () =>
      answer('The buckets could not be listed.', async () => {
        const buckets = await listBuckets(holdCredentials(services)());
        // The date is an empty string where the server gave none.
        return {
          buckets: buckets.map(({ name, created }) => ({ name, creationDate: created?.toISOString() ?? '' })),
        };
      }),
  });
  registerHandlers(requests, bucketSearchRequests)(handlers);
}
