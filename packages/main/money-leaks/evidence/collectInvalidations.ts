/*
 * Walks the invalidations of each CloudFront distribution and adds up the paths of those created
 * since the month began. The list gives only ids and times, so each recent entry costs one more
 * request for its path count. Two limits bound the work: list pages per distribution, and detail
 * requests shared by all distributions. Where either cuts something off, the result is marked as
 * capped and its totals are a lower bound.
 */
import {
  type CloudFrontClient,
  GetInvalidationCommand,
  ListInvalidationsCommand,
} from '@aws-sdk/client-cloudfront';
import type { DistributionInvalidations, InvalidationEvidence } from '../rules/evidence.ts';

const MAX_INVALIDATION_PAGES_PER_DISTRIBUTION = 5;
const MAX_INVALIDATION_DETAILS = 300;

/** Counts the paths that were invalidated in this calendar month, in UTC. */
export async function collectInvalidations(
  cloudFront: CloudFrontClient,
  distributions: readonly { id: string; domain: string | undefined }[],
  nowMs: number,
): Promise<InvalidationEvidence> {
  const now = new Date(nowMs);
  const monthStartMs = Date.UTC(now.getUTCFullYear(), now.getUTCMonth(), 1);
  const byDistribution: DistributionInvalidations[] = [];
  let detailsLeft = MAX_INVALIDATION_DETAILS;
  let capped = false;

  for (const { id, domain } of distributions) {
    // Marker starts afresh for each distribution, while detailsLeft runs on across them.
    const found: DistributionInvalidations = { id, domain, paths: 0, invalidations: 0 };
    let Marker: string | undefined;
    for (let pages = 1; ; pages++) {
      const list = new ListInvalidationsCommand({ DistributionId: id, MaxItems: 100, Marker });
      const { InvalidationList } = await cloudFront.send(list);
      const items = InvalidationList?.Items ?? [];
      // The newest come first.
      const recent = items.filter(({ CreateTime }) => (CreateTime?.getTime() ?? 0) >= monthStartMs);
      // With 40 details left and 60 recent entries, 40 are read and the result is capped. At 0
      // left, later distributions are still listed, so that recent entries there set the mark too.
      if (recent.length > detailsLeft) capped = true;
      for (const { Id } of recent.slice(0, detailsLeft)) {
        const get = new GetInvalidationCommand({ DistributionId: id, Id });
        const { Invalidation } = await cloudFront.send(get);
        detailsLeft -= 1;
        found.paths += Invalidation?.InvalidationBatch?.Paths?.Quantity ?? 0;
        found.invalidations += 1;
      }
      // One entry from before this month, or without a creation time, ends the paging: all that
      // follow are older.
      if (recent.length < items.length || !InvalidationList?.IsTruncated) break;
      if (pages === MAX_INVALIDATION_PAGES_PER_DISTRIBUTION) {
        capped = true;
        break;
      }
      Marker = InvalidationList.NextMarker;
    }
    if (found.invalidations) byDistribution.push(found);
  }
  const sumOf = (name: 'paths' | 'invalidations') =>
    byDistribution.reduce((sum, each) => sum + each[name], 0);
  return {
    monthStartMs,
    nowMs,
    pathsMonthToDate: sumOf('paths'),
    invalidationsCounted: sumOf('invalidations'),
    capped,
    byDistribution,
  };
}
