import { visibleName } from '@corvane/bridge/visibleText.ts';
import { CircleCheck, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { forgetAccount, placeOfAccount, type SavedAccount } from '../../connections/index.ts';
import { formatDateTime } from '../../formatDateTime.ts';
import { Badge, Button, ConfirmDialog, IconButton } from '../../ui/index.ts';
import { SettingCard } from '../setting/SettingCard.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { signInMethods } from './signInMethods.ts';

interface Props {
  account: SavedAccount;
  /** The user is signed in to it. */
  isActive: boolean;
  /** A switch to another is under way. */
  isHeld: boolean;
  onSwitch: () => void;
}

/** A saved account, with the buttons to use and to remove it. */
export function SavedAccountCard({ account, isActive, isHeld, onSwitch }: Props) {
  const [asksToRemove, setAsksToRemove] = useState(false);
  const { id, authMethod, endpointUrl, profileName, lastUsed } = account;
  const label = visibleName(account.label);
  const removal = useSettingChange(async () => {
    await forgetAccount(id);
    return { title: 'Removed', message: 'Account removed' };
  });
  return (
    <SettingCard
      aria-current={isActive || undefined}
      className={isActive ? 'border-accent' : undefined}
      title={
        <>
          <span className="font-medium">{label}</span>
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
          <IconButton
            label={`Remove ${label}`}
            className="size-compact text-danger"
            disabled={isHeld}
            onClick={() => setAsksToRemove(true)}
          >
            <Trash2 aria-hidden />
          </IconButton>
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
        description={`Corvane forgets how to sign in to ${label}. ${isActive ? 'You stay signed in for now. ' : ''}To use it again, you have to sign in anew.`}
        confirmLabel="Remove account"
        isPending={removal.isPending}
        onConfirm={() => removal.run().finally(() => setAsksToRemove(false))}
      />
    </SettingCard>
  );
}
