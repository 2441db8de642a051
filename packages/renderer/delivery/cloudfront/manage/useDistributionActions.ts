/*
 * Gathers the changes that can be made to one distribution: switching it on or off, deleting it
 * and invalidating paths. They all go through a single `run`, which shares one busy state and
 * shows as a message whatever toast the action returns or the error it throws. Switching and
 * deleting first read the distribution, because CloudFront accepts either only with the current
 * ETag.
 */
import type { ListedDistribution } from '@corvane/bridge/delivery/distributions.ts';
import { messageOf } from '../../../answers/messageOf.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../../requests/index.ts';
import { type ToastRequest, useToast } from '../../../ui/index.ts';
import { touchedByDistributions } from '../useDistributions.ts';

/** What can be done with a distribution, one thing at a time. Each answers whether it was done. */
export function useDistributionActions({ Id }: ListedDistribution) {
  const { push } = useToast();
  const read = useChange({
    request: () => api.getDistribution(Id),
    reason: 'Failed to fetch distribution details',
  });
  const update = useChange({
    request: (change: Parameters<typeof api.updateDistribution>[0]) => api.updateDistribution(change),
    touches: touchedByDistributions,
  });
  const remove = useChange({
    request: (eTag: string) => api.deleteDistribution({ id: Id, eTag }),
    touches: touchedByDistributions,
  });
  const invalidate = useChange({
    request: (paths: string[]) => api.createInvalidation({ distributionId: Id, paths }),
    // The same key under which `InvalidationHistory` reads its list.
    touches: () => [['cloudFront', 'invalidations', Id]],
    // The review shows at most eight paths but counts them all in `usage`: ten paths give eight
    // lines and '…and 2 more path(s)', while exactly eight get no extra line.
    review: (paths) => ({
      operation: 'cloudfront-invalidation',
      region: 'global',
      resource: `cloudfront://${Id}`,
      usage: { invalidationPaths: paths.length },
      details: [...paths.slice(0, 8), ...(paths.length > 8 ? [`…and ${paths.length - 8} more path(s)`] : [])],
    }),
    name: 'Invalidation',
  });

  const { run, isPending } = useSingleFlight(async (action: () => Promise<ToastRequest>) => {
    try {
      push(await action());
    } catch (error) {
      // Backing out of the review is no error, so nothing is shown.
      if (error instanceof ReviewDeclined) return;
      push({ variant: 'error', title: 'Error', message: messageOf(error, 'Unknown CloudFront error') });
    }
  });
  const succeed = (message: string) => ({ variant: 'success' as const, title: 'Success', message });

  return {
    isBusy: isPending,
    /** Whatever the list shows: somebody else may have switched it meanwhile. */
    setEnabled: (Enabled: boolean) =>
      run(async () => {
        const { distribution, eTag } = await read();
        const config = distribution.DistributionConfig;
        // An update replaces the whole configuration, so the rest of it is sent back unchanged
        // around the new `Enabled`.
        await update({ id: Id, config: { ...config, Enabled }, eTag });
        return succeed(`Distribution ${Enabled ? 'enabled' : 'disabled'} successfully`);
      }),
    remove: (onDone: () => void) =>
      run(async () => {
        // Read afresh for the ETag and for `Enabled`, as the list may be behind. A distribution
        // that is still on ends in a warning without `onDone`, so the caller's dialog stays open.
        const { distribution, eTag } = await read();
        if (distribution.DistributionConfig.Enabled)
          return {
            variant: 'warning',
            title: 'Cannot Delete',
            message: 'Distribution must be disabled before it can be deleted.',
          };
        // The request declared above and not this property of the same name; the same goes for
        // `invalidate` below.
        await remove(eTag);
        onDone();
        return succeed('Distribution deleted successfully');
      }),
    invalidate: (paths: string[], onDone: () => void) =>
      run(async () => {
        await invalidate(paths);
        onDone();
        return succeed('Invalidation created successfully');
      }),
  };
}

export type DistributionChanges = ReturnType<typeof useDistributionActions>;
