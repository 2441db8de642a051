/*
 * Puts the present session above the list of saved accounts and runs the switch between them. The
 * cards only report a click; the switch itself runs here, one at a time, and its outcome is told
 * in a toast. Accounts and the active id come from `savedAccountsStore`, so saving or removing one
 * redraws the list without a callback.
 */
import { Users } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import {
  type SavedAccount,
  type SwitchResult,
  savedAccountsStore,
  switchToSavedAccount,
} from '../../connections/index.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';
import { AddButton } from '../setting/AddButton.tsx';
import { SettingList } from '../setting/SettingList.tsx';
import { CurrentSession } from './CurrentSession.tsx';
import { SavedAccountCard } from './SavedAccountCard.tsx';
import { SaveSessionForm } from './SaveSessionForm.tsx';

/** The connections that the user keeps: saves the present one, and switches to others. */
export function SavedAccountsSection() {
  const { accounts, activeAccountId } = useStore(savedAccountsStore);
  const { push } = useToast();
  const [isSaving, setIsSaving] = useState(false);
  // Kept here and not in the form, which is unmounted when closed: a half-typed name is there
  // again when it reopens. The form empties it after a save.
  const [label, setLabel] = useState('');

  // Shared by all cards: while one switch is pending, each card is held, so neither another switch
  // nor a removal can be started from them.
  const { run: switchTo, isPending } = useSingleFlight(async (account: SavedAccount) => {
    // Turns a rejection into a failed result, so that thrown and returned errors are told in the
    // same way below.
    const result = await switchToSavedAccount(account).catch(
      (error: Error): SwitchResult => ({ success: false, error: error.message }),
    );
    // A failure with `hasStayed` gets no toast at all. Any other shows its own error, or "Login
    // failed" when that is missing or empty.
    if (result.success)
      push({ variant: 'success', title: 'Switched', message: `Now using "${account.label}"` });
    else if (!result.hasStayed) {
      const title = result.reauthenticationRequired ? 'Reauthentication required' : 'Switch failed';
      push({ variant: 'error', title, message: result.error || 'Login failed' });
    }
  });

  return (
    <div className="grid gap-5">
      <CurrentSession />
      <SettingList
        title="Saved Accounts"
        count={accounts.length}
        actions={
          <AddButton isOpen={isSaving} onClick={() => setIsSaving(!isSaving)}>
            Save Current
          </AddButton>
        }
        icon={Users}
        nothing="No saved accounts. Save your current session for quick switching."
        form={
          isSaving && <SaveSessionForm label={label} onLabel={setLabel} onClose={() => setIsSaving(false)} />
        }
      >
        <ul className="grid gap-2">
          {accounts.map((account) => (
            <SavedAccountCard
              key={account.id}
              account={account}
              isActive={account.id === activeAccountId}
              isHeld={isPending}
              onSwitch={() => switchTo(account)}
            />
          ))}
        </ul>
      </SettingList>
    </div>
  );
}
