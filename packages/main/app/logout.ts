/*
 * Builds one session logout out of the program's connections and answers the account requests
 * around it. Both logout requests run that same function: one hands back its result as it is, the
 * other turns a failure into an error and otherwise answers with the account's status. Login and
 * device requests always fail.
 */
import { connectionRequests } from '@corvane/bridge/connections/requests.ts';
import { accountEvents, accountRequests } from '@corvane/bridge/sign-in/account.ts';
import { createSessionLogout } from '../connections/index.ts';
import { push, registerHandler } from '../requests/bridge.ts';
import type { Program } from './program.ts';

/** Answers the requests that end the session, and those about the account with the makers of the program. */
export function registerLogout({ shell, mainWindow, connections, barrier }: Program): void {
  const { accountClients, cliLogins, session, signIn, work } = connections;
  const { getAccountAuthStatus } = connections.account;
  const logoutSession = createSessionLogout({
    barrier,
    stopWork: () => work.stop(),
    verifyStopped: () => work.verifyStopped(),
    clearAwsSession: () => {
      // Taken before the session ends, so that the finally block decides by the mode that was in
      // use.
      const { activeAuthMode } = session;
      accountClients.clearAccountClientCaches();
      try {
        signIn.endSession();
      } finally {
        // Runs even if ending the session throws; that error still reaches the caller afterwards.
        if (activeAuthMode === 'cli') cliLogins.signOut();
      }
    },
    clearAccount: () => {},
    // The window is asked for at each publish, as it may be closed by then.
    publish: () => push(mainWindow.get()?.page, accountEvents.onAccountAuthChanged, getAccountAuthStatus()),
  });
  registerHandler(shell.requests, accountRequests.getAccountAuthStatus)(getAccountAuthStatus);
  for (const request of [
    accountRequests.beginAccountLogin,
    accountRequests.listAccountDevices,
    accountRequests.revokeAccountDevice,
  ]) {
    registerHandler(
      shell.requests,
      request,
    )(() => {
      throw new Error('account login is not enabled');
    });
  }
  registerHandler(shell.requests, connectionRequests.logoutSession)(logoutSession);
  registerHandler(
    shell.requests,
    accountRequests.logoutAccount,
  )(async () => {
    const { success, error } = await logoutSession();
    if (!success) throw new Error(error);
    return getAccountAuthStatus();
  });
}
