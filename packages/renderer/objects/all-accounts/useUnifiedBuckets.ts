import { hashKey, useQueries, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { nameAmong, type SavedAccount, savedAccountsStore } from '../../connections/index.ts';
import { useTranslation } from '../../window/index.ts';
import { type BucketList, useBucketList } from '../bucket-list/useBucketList.ts';
import { accountBucketsKey, accountBucketsQuery } from './accountBuckets.ts';

/** What is known of a saved account's buckets. */
export interface AccountListing {
  account: SavedAccount;
  /** What the user calls the account, with more where others are called the same. */
  name: string;
  isActive: boolean;
  /** Undefined before the buckets were read. */
  buckets: string[] | undefined;
  /** Why the buckets could not be read the last time. */
  failure: string | undefined;
  readAgain: () => void;
}

/**
 * The buckets of all saved accounts while they are shown. Each account is asked by itself, so that one that does not
 * answer holds up no other. The answers stay when the user switches the account, as long as theirs is the same.
 */
export function useUnifiedBuckets(isShown: boolean, refreshConnection: () => void) {
  const { t } = useTranslation();
  const { accounts, activeAccountId } = useStore(savedAccountsStore);
  const connection = useBucketList();
  const queryClient = useQueryClient();
  // The active account has a list already, which is kept up to date and says what can be opened.
  const others = isShown ? accounts.filter(({ id }) => id !== activeAccountId) : [];
  const readings = useQueries({
    queries: others.map((account) => accountBucketsQuery(account, t('sidebar.toast.accountNotFoundMessage'))),
  });

  useEffect(() => {
    // What was read of the active one is old once it has been worked in.
    const kept = accounts
      .filter(({ id }) => id !== activeAccountId)
      .map((account) => hashKey(accountBucketsKey(account)));
    queryClient.removeQueries({
      queryKey: ['unifiedBuckets'],
      predicate: ({ queryHash }) => !kept.includes(queryHash),
    });
  }, [accounts, activeAccountId, queryClient]);

  const listings = accounts.map((account): AccountListing => {
    const reading = readings[others.indexOf(account)];
    const name = nameAmong(accounts, account);
    return reading
      ? {
          account,
          name,
          isActive: false,
          buckets: reading.data,
          failure: reading.error?.message,
          readAgain: reading.refetch,
        }
      : { account, name, isActive: true, ...readingOf(connection), readAgain: refreshConnection };
  });
  return {
    listings,
    isFetching: readings.some(({ isFetching }) => isFetching),
    refetch() {
      refreshConnection();
      for (const { refetch } of readings) void refetch({ cancelRefetch: false });
    },
  };
}

function readingOf(list: BucketList): Pick<AccountListing, 'buckets' | 'failure'> {
  return {
    buckets: list.state === 'listed' ? list.buckets : list.state === 'empty' ? [] : undefined,
    failure: list.state === 'failed' ? list.reason : undefined,
  };
}
