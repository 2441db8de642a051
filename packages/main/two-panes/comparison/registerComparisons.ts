/*
 * Connects the two requests for comparisons, of two prefixes and of a folder with a bucket, to the
 * functions that carry them out. Both handlers first tell the shared LatestRequest that a
 * comparison begins, and only then start their work within answerCoded.
 */
import { comparePrefixesRequests } from '@corvane/bridge/two-panes/comparePrefixes.ts';
import { localSyncRequests } from '@corvane/bridge/two-panes/localSync.ts';
import type { RequestRegistry } from '@corvane/shell';
import { LatestRequest } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { type ComparisonServices, compareLocalS3 } from './compareLocalS3.ts';
import { comparePrefixes } from './comparePrefixes.ts';

const { tier4CompareLocalS3 } = localSyncRequests;

/** Answers the window's requests to compare two places. A new comparison ends the one before. */
export function registerComparisons(requests: RequestRegistry, services: ComparisonServices): void {
  // One instance serves both handlers, so a comparison of prefixes also takes the place of one
  // with a folder, and the other way round.
  const latest = new LatestRequest('Replaced', 'Stopped because another comparison was started.');
  registerHandlers(requests, { ...comparePrefixesRequests, tier4CompareLocalS3 })(
    logged({
      tier4ComparePrefixes: (pair) => {
        latest.begin();
        return answerCoded('Prefix comparison failed', () => comparePrefixes(services, pair));
      },
      tier4CompareLocalS3: (pair) => {
        latest.begin();
        return answerCoded('Local/S3 comparison failed', () => compareLocalS3(services, pair));
      },
    }),
  );
}
