import type { CliSignIn } from '@corvane/bridge/sign-in/cliLogin.ts';
import { showCliSession } from '../session/switchToSavedAccount.ts';
import { keepAccount } from '../stores/keepAccount.ts';
import type { SavedAccount } from '../stores/savedAccount.ts';

/** What the user calls a login, and the name under which the main process keeps its files. */
export interface CliTarget {
  label: string;
  cliProfileName: string;
  region: string;
}

/** Saves a login that has just succeeded as an account, shows its session, and answers the account's id. */
export function keepCliLogin(target: CliTarget, signIn: CliSignIn, renewed?: SavedAccount): string {
  const { session, expiresAt } = signIn;
  const account = keepAccount(
    { ...target, authMethod: 'cli', profileName: session.profileName || target.label, expiresAt },
    renewed,
    (one) => one.authMethod === 'cli' && one.cliProfileName === target.cliProfileName,
  );
  showCliSession(account, signIn);
  return account.id;
}
