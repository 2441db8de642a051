import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { useConnectionKey } from '../connections/index.ts';

/** For `useChange`: what it answers with is shown wherever it was read on this connection. */
export function useAnswerCache<Owner>(keyOf: (owner: Owner) => QueryKey) {
  const queryClient = useQueryClient();
  const { connection } = useConnectionKey();
  return {
    touches: (owner: Owner) => [keyOf(owner)],
    async show<Answer extends { success: true }>(answer: Answer, owner: Owner) {
      const reads = {
        queryKey: keyOf(owner),
        predicate: ({ queryKey }: { queryKey: QueryKey }) => queryKey.at(-1) === connection,
      };
      // One that is on its way may bring what was there before.
      await queryClient.cancelQueries(reads);
      queryClient.setQueriesData(reads, answer);
    },
  };
}
