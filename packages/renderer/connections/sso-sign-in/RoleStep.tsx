/*
 * Shows the last choices before a profile is made: an AWS account, then one of its roles, then a
 * name and a default Region. Each part appears once the one before is settled, as the choice in
 * the props tells. With no list of accounts, a notice names the known account and role instead.
 * The choices belong to the parent; only the two text fields keep a state of their own.
 */
import type { SsoAccount } from '@corvane/bridge/sign-in/identityCenter.ts';
import { useState } from 'react';
import { Button, InlineNotice, TextField } from '../../ui/index.ts';
import { Awaited } from '../browser-sign-in/Progress.tsx';
import type { SavedAccount } from '../stores/savedAccount.ts';
import { ChoiceList } from './ChoiceList.tsx';
import type { Choice } from './useSsoSignIn.ts';

interface RoleStepProps {
  /** None when the role is known. */
  accounts: SsoAccount[] | undefined;
  /**
   * Roles are absent until they are loaded, and the role name until one is chosen.
   */
  choice: Choice;
  renewed: SavedAccount | undefined;
  isBusy: boolean;
  onChooseAccount: (account: SsoAccount) => void;
  onChooseRole: (roleName: string) => void;
  onComplete: (name: string, defaultRegion: string) => void;
}

/** Lets the user choose a role of an AWS account, and name the profile. */
export function RoleStep(props: RoleStepProps) {
  const { accounts, choice, renewed, isBusy, onChooseAccount, onChooseRole, onComplete } = props;
  const { account, roles, roleName } = choice;
  // Busy with a role chosen means that the profile is being completed, so both lists are locked.
  // Busy without one means that something is loading: the lists stay open, and another account can
  // be chosen meanwhile.
  const isCompleting = isBusy && roleName !== undefined;
  return (
    <>
      {accounts ? (
        <ChoiceList
          title="Select AWS Account"
          name="AWS accounts"
          missing="No AWS account is assigned to you in this portal. Ask whoever manages it for access."
          items={accounts.map(({ accountId, accountName }) => ({
            value: accountId,
            label: accountName || 'Unnamed Account',
            detail: accountId,
          }))}
          value={account?.accountId}
          disabled={isCompleting}
          onChoose={(id) => onChooseAccount(accounts.find(({ accountId }) => accountId === id)!)}
        />
      ) : (
        <InlineNotice title={`Renew ${renewed?.label}`}>
          AWS account {account?.accountId} · Role {roleName}
        </InlineNotice>
      )}
      {roles && (
        <ChoiceList
          key={account?.accountId}
          title="Select IAM Role"
          name="IAM roles"
          missing="No role of this account is assigned to you."
          items={roles.map(({ roleName: name }) => ({ value: name, label: name }))}
          value={roleName}
          disabled={isCompleting}
          onChoose={onChooseRole}
        />
      )}
      {account && roleName && <ProfileForm renewed={renewed} isBusy={isBusy} onComplete={onComplete} />}
      {isBusy && !isCompleting && <Awaited>Loading...</Awaited>}
    </>
  );
}

/**
 * Mounted only while an account and a role are chosen, so what was typed is lost when either is
 * unset, but stays when one role directly replaces another.
 */
function ProfileForm({
  renewed,
  isBusy,
  onComplete,
}: Pick<RoleStepProps, 'renewed' | 'isBusy' | 'onComplete'>) {
  // A renewal shows the label of the account, which is read-only below.
  const [name, setName] = useState(renewed?.label ?? '');
  // The fallback applies only where no Region is known, as for a new profile.
  const [region, setRegion] = useState(renewed?.region ?? 'us-east-1');
  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        // Only the name is required, as the button is disabled without it.
        onComplete(name.trim(), region.trim());
      }}
    >
      <TextField
        label="Profile Name"
        placeholder="e.g., Production, Development"
        autoFocus={!renewed}
        value={name}
        readOnly={!!renewed || isBusy}
        onChange={setName}
      />
      <TextField
        label="Default Region"
        placeholder="us-east-1"
        value={region}
        readOnly={isBusy}
        onChange={setRegion}
      />
      <Button
        type="submit"
        autoFocus={!!renewed}
        disabled={!name.trim()}
        loading={isBusy}
        loadingText="Creating profile…"
      >
        {renewed ? 'Reauthenticate profile' : 'Complete Setup'}
      </Button>
    </form>
  );
}
