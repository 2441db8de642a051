import { savedAccountsStore, signInNameOf } from '../../connections/index.ts';
import { type ResultFolder, useJobEnds } from '../../transfers/index.ts';
import { navigateWorkspace, selectBucketLocation } from './navigation.ts';
import { useNavigateToUpload } from './useNavigateToUpload.ts';

/** Tells of the end of long jobs, and takes the user to their results, by a sign-in to another account if need be. */
export function useJobEndNotices(): void {
  const signInAndShow = useNavigateToUpload();
  useJobEnds(async ({ bucket, prefix, accountId, region }: ResultFolder) => {
    const { accounts, activeAccountId } = savedAccountsStore.getState();
    const other = accountId !== activeAccountId && accounts.find(({ id }) => id === accountId);
    if (other) await signInAndShow(bucket, signInNameOf(other), region ?? other.region, prefix);
    else if (await selectBucketLocation(bucket, prefix)) await navigateWorkspace('browse');
  });
}
