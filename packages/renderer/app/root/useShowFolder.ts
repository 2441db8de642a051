/*
 * Listens for requests to show a folder and picks one of three ways: directly when the folder
 * belongs to the present account or connection, by a sign-in when it belongs to another saved
 * account, and otherwise to the transfers panel.
 */
import { useEffect, useEffectEvent } from 'react';
import { connectionKey, savedAccountsStore, signInNameOf } from '../../connections/index.ts';
import { type BucketFolder, openTransfersPanel, subscribeWindowEvent } from '../../window/index.ts';
import { navigateWorkspace, selectBucketLocation } from './navigation.ts';
import { useNavigateToUpload } from './useNavigateToUpload.ts';

/** Takes the user to a folder that a notice leads to, by a sign-in to another saved account if need be. */
export function useShowFolder(): void {
  const signInAndShow = useNavigateToUpload();
  // An effect event sees the latest sign-in function, so the subscription below can be made once
  // and kept.
  const show = useEffectEvent(async ({ bucket, prefix, reachedBy }: BucketFolder) => {
    const { accounts, activeAccountId } = savedAccountsStore.getState();
    if ('accountId' in reachedBy && reachedBy.accountId !== activeAccountId) {
      const account = accounts.find(({ id }) => id === reachedBy.accountId);
      if (!account) return openTransfersPanel();
      // The region that came with the request goes before the one saved with the account.
      const region = reachedBy.region ?? account.region;
      await signInAndShow(bucket, signInNameOf(account), region, prefix);
    } else if ('connection' in reachedBy && reachedBy.connection !== connectionKey()) openTransfersPanel();
    else if (await selectBucketLocation(bucket, prefix)) await navigateWorkspace('browse');
  });
  useEffect(() => subscribeWindowEvent('mirelo:show-folder', (folder) => void show(folder)), []);
}
