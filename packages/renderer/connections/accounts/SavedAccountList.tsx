/*
 * Lists the saved accounts as buttons and signs in to the one clicked. The accounts come from a
 * shared store, so the list follows each change to it, and the text of a row comes from the
 * account's label and describeAccount.
 */
import { useStore } from 'zustand';
import { Button } from '../../ui/index.ts';
import { useProfileSwitch } from '../profile-switcher/useProfileSwitch.ts';
import { switchToSavedAccount } from '../session/switchToSavedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { AuthMethodIcon } from './AuthMethodIcon.tsx';
import { describeAccount } from './describeAccount.ts';

/** The saved accounts for whoever is not signed in: a click on one signs in to it. */
export function SavedAccountList() {
  // Selects the array alone, so that other changes in the store do not render the list again.
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  // Takes the switch as a function, which leaves starting it to the runner and not to the click
  // handler.
  const runSwitch = useProfileSwitch();
  return (
    <ul aria-label="Saved accounts" className="grid max-h-80 w-80 max-w-full gap-1.5 overflow-y-auto p-0.5">
      {accounts.map((account) => (
        <li key={account.id}>
          <Button
            variant="outline"
            className="h-auto w-full justify-start gap-3 px-3 py-2 text-left"
            onClick={() => runSwitch(() => switchToSavedAccount(account))}
          >
            <AuthMethodIcon method={account.authMethod} className="text-muted" />
            <span className="min-w-0">
              <span className="block truncate">{account.label}</span>
              <span className="block truncate font-normal text-muted text-xs">
                {describeAccount(account)}
              </span>
            </span>
          </Button>
        </li>
      ))}
    </ul>
  );
}
