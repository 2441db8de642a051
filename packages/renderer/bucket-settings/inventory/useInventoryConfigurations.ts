/*
 * Reads, puts and deletes the inventory configurations of a bucket through requests to `api`. The
 * reading gathers all pages into one list before it answers. Both changes name the key of that
 * reading in `touches`, which ties them to the list of their own bucket.
 */
import type { InventoryConfiguration } from '@corvane/bridge/bucket-settings/inventory.ts';
import { useChange, useRead } from '../../requests/index.ts';
import type { NewInventory } from './inventoryDraft.ts';

interface Inventory {
  bucketName: string;
  id: string;
}

const reason = 'Could not read S3 Inventory configurations';
/**
 * Must stay equal to the key in useInventoryConfigurations: for the bucket "photos" both are
 * ['inventoryConfigurations', 'photos'].
 */
const touches = ({ bucketName }: Inventory) => [['inventoryConfigurations', bucketName]];

/** The lists of a bucket's objects that S3 writes from time to time, all of them. */
export function useInventoryConfigurations(bucketName: string) {
  return useRead({
    key: ['inventoryConfigurations', bucketName],
    request: () => listAll(bucketName),
    reason,
    select: ({ configurations }) => configurations,
    staleTime: 0,
  });
}

async function listAll(bucketName: string) {
  const configurations: InventoryConfiguration[] = [];
  const tokens = new Set<string | undefined>();
  for (let continuationToken: string | undefined; ; ) {
    tokens.add(continuationToken);
    const page = await api.listBucketInventoryConfigurations({ bucketName, continuationToken });
    // One failed page is the answer for the whole reading. The pages before it are dropped, so a
    // part of the list is not taken for all of it.
    if (!page.success) return page;
    configurations.push(...page.configurations);
    if (!page.isTruncated) return { success: true as const, configurations };
    continuationToken = page.nextContinuationToken;
    // The token of the first request, undefined, is in the set too. So a truncated page without a
    // next token ends here, as does one that repeats an earlier token; either would have the loop
    // ask for the same pages without end.
    if (tokens.has(continuationToken))
      throw new Error(`${reason}: the server does not say where they go on.`);
  }
}

/** Has S3 write a list of a bucket's objects, after the review. What had its id before is replaced. */
export function usePutInventoryConfiguration() {
  return useChange({
    request: (inventory: Inventory & { configuration: NewInventory }) =>
      api.putBucketInventoryConfiguration(inventory),
    reason: 'Could not save inventory config',
    touches,
    name: 'Inventory configuration',
    review: ({ bucketName, id, configuration: { schedule, includedObjectVersions } }) => ({
      operation: 's3-inventory',
      resource: `s3://${bucketName} inventory/${id}`,
      details: [
        `Frequency: ${schedule.frequency}`,
        `Included versions: ${includedObjectVersions}`,
        'Charges recur until this inventory configuration is disabled or deleted.',
      ],
    }),
  });
}

/** Ends such a list. Those that were written stay. */
export function useDeleteInventoryConfiguration() {
  return useChange({
    request: (inventory: Inventory) => api.deleteBucketInventoryConfiguration(inventory),
    reason: 'Delete failed',
    touches,
  });
}
