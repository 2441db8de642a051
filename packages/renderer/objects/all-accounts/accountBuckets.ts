import { skipToken, useQuery } from '@tanstack/react-query';
import { answerOf } from '../../answers/answerOf.ts';
import type { SavedAccount } from '../../connections/index.ts';
import { useTranslation } from '../../window/index.ts';

/** Names an answer by all that it depends on: a changed account has others. */
export function accountBucketsKey({ label, lastUsed, expiresAt, ...identity }: SavedAccount) {
  return ['unifiedBuckets', identity];
}

/** Reads the buckets of one account, whoever is signed in. */
export function accountBucketsQuery(account: SavedAccount, unknownAccount: string) {
  return {
    queryKey: accountBucketsKey(account),
    queryFn: () => listBuckets(account.id, unknownAccount),
    staleTime: 60_000,
    // The screen offers that, and the client has tried several times.
    retry: false,
  };
}

/** The buckets of a saved account; of none, nothing is read. */
export function useAccountBuckets(account: SavedAccount | undefined) {
  const { t } = useTranslation();
  const query = account && accountBucketsQuery(account, t('sidebar.toast.accountNotFoundMessage'));
  return useQuery<string[]>(query ?? { queryKey: ['unifiedBuckets'], queryFn: skipToken });
}

async function listBuckets(id: string, unknownAccount: string): Promise<string[]> {
  const { results } = await answerOf(
    api.unifiedBucketsList({ accounts: [{ id }] }),
    'Failed to list unified buckets',
  );
  const [result] = results;
  if (!result?.buckets) throw new Error(result ? result.error || 'Failed to list buckets' : unknownAccount);
  return result.buckets;
}
