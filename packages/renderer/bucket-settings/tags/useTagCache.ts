import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { useConnectionKey } from '../../connections/index.ts';

/** For `useChange`: the tags that it answers with are shown wherever they were read on this connection. */
export function useTagCache<Owner>(keyOf: (owner: Owner) => QueryKey) {
  const queryClient = useQueryClient();
  const { connection } = useConnectionKey();
  return {
    touches: (owner: Owner) => [keyOf(owner)],
    async show(answer: { success: true; tags: Tag[] }, owner: Owner) {
      const reads = {
        queryKey: keyOf(owner),
        predicate: ({ queryKey }: { queryKey: QueryKey }) => queryKey.at(-1) === connection,
      };
      // One that is on its way may bring the tags as they were before.
      await queryClient.cancelQueries(reads);
      queryClient.setQueriesData(reads, answer);
    },
  };
}
