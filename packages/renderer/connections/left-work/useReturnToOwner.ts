/*
 * Leads the user back to the account that owns some waiting work. The saved account is looked up
 * at the time of the call. If there is none, the user is sent to sign in: through a window event
 * for a server's own endpoint, otherwise with access keys.
 */
import type { LeftWork } from '@corvane/bridge/connections/leftWork.ts';
import { sendWindowEvent } from '../../window/index.ts';
import { useProfileSwitch } from '../profile-switcher/useProfileSwitch.ts';
import { switchToSavedAccount } from '../session/switchToSavedAccount.ts';
import { requestProfileAuthentication } from '../signInRequests.ts';
import { findAccountOf } from './leftWorkStore.ts';

/** Signs in to the account whose work waits, so that it goes on. */
export function useReturnToOwner(): (work: LeftWork) => Promise<void> {
  const runSwitch = useProfileSwitch();
  return async (work) => {
    const account = findAccountOf(work);
    if (account) await runSwitch(() => switchToSavedAccount(account));
    else if (work.endpoint && work.endpoint !== 'aws') sendWindowEvent('mirelo:open-compatible-connection');
    else requestProfileAuthentication('accessKey');
  };
}
