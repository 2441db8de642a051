import { connectionRequests } from '@corvane/bridge/connections/requests.ts';
import { accountEvents, accountRequests } from '@corvane/bridge/sign-in/account.ts';
import { push, registerHandler } from '../bridge.ts';
import { createSessionLogout, emptySession } from '../connections/index.ts';
import { getAccountAuthStatus } from '../sign-in/index.ts';
import type { Program } from './program.ts';

/** Answers the requests that end the session, and the one that asks how the account stands. */
export function registerLogout({ shell, mainWindow, session, barrier }: Program): void {
  const logoutSession = createSessionLogout({
    barrier,
    // Nothing works in the background yet; whoever does later is stopped and asked here.
    stopWork: async () => {},
    verifyStopped: () => {},
    clearAwsSession: () => {
      const { s3 } = session;
      Object.assign(session, emptySession());
      s3?.destroy();
    },
    clearAccount: () => {},
    publish: () => push(mainWindow.get()?.page, accountEvents.onAccountAuthChanged, getAccountAuthStatus()),
  });
  registerHandler(shell.requests, accountRequests.getAccountAuthStatus)(getAccountAuthStatus);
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
