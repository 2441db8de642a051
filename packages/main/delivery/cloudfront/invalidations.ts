/*
 * Asks CloudFront to invalidate paths of a distribution, and reads back earlier invalidations.
 * Each request checks the distribution ID before it is sent, and each answer goes through one
 * conversion, so listed, read and new invalidations look alike.
 */
import type { CloudFront, Invalidation as Found, InvalidationSummary } from '@aws-sdk/client-cloudfront';
import type { Invalidation } from '@corvane/bridge/delivery/distributions.ts';
import { isFilled, isListOf, requireInput } from '../../requests/inputs.ts';
import { requireDistributionId } from './distributions.ts';
import { readPages } from './readPages.ts';

/**
 * The message in `createInvalidation` spells this limit out as 3,000, so the two have to change
 * together.
 */
const mostPaths = 3000;

/** Lists what was invalidated, the newest first. */
export async function listInvalidations(
  cloudFront: CloudFront,
  DistributionId: unknown,
): Promise<Invalidation[]> {
  requireDistributionId(DistributionId);
  // Nothing is sorted here: the order is the one in which CloudFront's pages arrive.
  const found = await readPages(
    async (page) => (await cloudFront.listInvalidations({ DistributionId, ...page })).InvalidationList,
    'CloudFront returned a repeated invalidation marker',
  );
  return found.map(toInvalidation);
}

export async function getInvalidation(
  cloudFront: CloudFront,
  { distributionId, invalidationId }: { distributionId: unknown; invalidationId: unknown },
): Promise<Invalidation> {
  requireDistributionId(distributionId);
  requireInput(isFilled(invalidationId), 'A valid invalidation ID is required');
  const { Invalidation: found } = await cloudFront.getInvalidation({
    DistributionId: distributionId,
    Id: invalidationId,
  });
  return toInvalidation(found!);
}

export async function createInvalidation(
  cloudFront: CloudFront,
  { distributionId, paths }: { distributionId: unknown; paths: unknown },
): Promise<Invalidation> {
  requireDistributionId(distributionId);
  // Comes before the paths are mapped, as `startsWith` would throw on an item that is not text.
  requireInput(
    isListOf(isFilled)(paths) && (paths as string[]).length,
    'At least one invalidation path is required',
  );
  const Items = (paths as string[]).map((path) => (path.startsWith('/') ? path : `/${path}`));
  requireInput(
    Items.length <= mostPaths,
    `Too many paths (${Items.length}). CloudFront allows max 3,000 paths per invalidation. Consider using '/*' for a wildcard invalidation.`,
  );
  // A second try with the same reference answers with the first one's invalidation.
  const CallerReference = `${Date.now()}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`;
  // The quantity is taken from the finished list, so it cannot differ from the number of items.
  const { Invalidation: made } = await cloudFront.createInvalidation({
    DistributionId: distributionId,
    InvalidationBatch: { CallerReference, Paths: { Quantity: Items.length, Items } },
  });
  return toInvalidation(made!);
}

/**
 * Takes full invalidations and summaries alike, as it needs only what both have. A missing time
 * stays undefined.
 */
function toInvalidation({ Id, Status, CreateTime }: Found | InvalidationSummary): Invalidation {
  return { Id: Id!, Status, CreateTime: CreateTime?.toISOString() };
}
