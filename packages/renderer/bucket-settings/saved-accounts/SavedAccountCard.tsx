/*
 * Draws one saved account and lets the user switch to it or remove it. A switch is handed up
 * through `onSwitch`, while the removal runs here: the button only opens a dialog, and confirming
 * that starts `removal`. The dialog tells beforehand what is lost, including work that still waits
 * for this connection.
 */
import { describeLeftWork } from '@corvane/bridge/connections/leftWork.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { CircleCheck } from 'lucide-react';
import { useState } from 'react';
import {
  forgetAccount,
  placeOfAccount,
  type SavedAccount,
  signInMethods,
  useLeftWorkOf,
} from '../../connections/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { Badge, Button, ConfirmDialog } from '../../ui/index.ts';
import { CardButton } from '../setting/CardButton.tsx';
import { SettingCard } from '../setting/SettingCard.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';

interface Props {
  account: SavedAccount;
  /** The user is signed in to it. */
  isActive: boolean;
  /** A switch to another is under way. */
  isHeld: boolean;
  /**
   * Takes no account, so whoever draws the card has to bind the right one.
   */
  onSwitch: () => void;
}

/** A saved account, with the buttons to use and to remove it. */
export function SavedAccountCard({ account, isActive, isHeld, onSwitch }: Props) {
  const [asksToRemove, setAsksToRemove] = useState(false);
  const { id, authMethod, endpointUrl, profileName, lastUsed } = account;
  const label = visibleName(account.label);
  const left = useLeftWorkOf(account);
  // If `forgetAccount` rejects, the return is not reached, so no account is reported as removed
  // while it is still kept.
  const removal = useSettingChange(async () => {
    await forgetAccount(id);
    return { title: 'Removed', message: 'Account removed' };
  });
  // The account in use cannot be switched to, but it can be removed; a switch under way holds both
  // buttons. `isActive || undefined` leaves `aria-current` out, where `false` would be written as
  // text. The dialog closes in `finally`, after a failure too, so another try has to be confirmed
  // anew.
  return (
    <SettingCard
      aria-current={isActive || undefined}
      className={isActive ? 'border-accent' : undefined}
      name={label}
      badges={
        <>
          <Badge variant="outline">{signInMethods[authMethod]}</Badge>
          {isActive && <CircleCheck aria-label="Signed in" className="size-4 text-success" />}
        </>
      }
      actions={
        <>
          <Button
            variant="outline"
            size="sm"
            aria-label={`Switch to ${label}`}
            disabled={isActive || isHeld}
            onClick={onSwitch}
          >
            Switch
          </Button>
          <CardButton label={`Remove ${label}`} disabled={isHeld} onClick={() => setAsksToRemove(true)} />
        </>
      }
    >
      <span className="text-muted">
        {endpointUrl ? 'Server' : 'Region'}: {placeOfAccount(account)} — Profile:{' '}
        {visibleName(profileName ?? '') || 'default'}
      </span>
      {lastUsed && <span className="text-muted text-xs">Last used: {formatDateTime(lastUsed)}</span>}
      <ConfirmDialog
        open={asksToRemove}
        onOpenChange={setAsksToRemove}
        title="Remove saved account?"
        description={`Corvane forgets how to sign in to ${label}. ${isActive ? 'You stay signed in for now. ' : ''}To use it again, you have to sign in anew.${left ? ` ${describeLeftWork(left)}` : ''}`}
        confirmLabel="Remove account"
        isPending={removal.isPending}
        onConfirm={() => removal.run().finally(() => setAsksToRemove(false))}
      />
    </SettingCard>
  );
}
