/*
 * Offers the profiles that could be saved as accounts, from the AWS files and from the known SSO
 * identities, without those that an account already stands for. Choosing one, or creating a
 * profile with access keys, goes through `add`, which keeps the account and reports its id.
 * Connecting another SSO profile does not: its dialog is given nothing but a way to close. The
 * rows are worked out from the stores on each render, so a profile drops out once it is saved.
 */
import { Plus } from 'lucide-react';
import { Suspense, useState } from 'react';
import { useStore } from 'zustand';
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../../ui/index.ts';
import { useAwsProfiles } from '../aws-profiles/useAwsProfiles.ts';
import { CreateAwsProfileDialog, SSOOnboardingModal } from '../signInDialogs.ts';
import { keepAccount } from '../stores/keepAccount.ts';
import { type SavedAccountInput, usesAwsProfile } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { accountInputOf, isSameSsoIdentity, ssoProfilesStore } from '../stores/ssoProfilesStore.ts';
import { AccountItem } from './AccountItem.tsx';
import { AuthMethodIcon } from './AuthMethodIcon.tsx';

interface Candidate {
  account: SavedAccountInput;
  /**
   * Shown under the label and part of the row's key, so an AWS profile and an SSO one with the
   * same label stay apart.
   */
  detail: string;
}

interface Props {
  /** Given by a dialog, which closes when the user signs in to another profile. */
  onProfileAdded?: (accountId: string) => void;
}

/** Saves another profile as an account: one that this computer knows, or a new one. The user stays signed in as he is. */
export function AddSavedProfileMenu({ onProfileAdded }: Props) {
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  const ssoProfiles = useStore(ssoProfilesStore, ({ profiles }) => profiles);
  // Empty until the AWS files have been read, so SSO profiles can show before the others.
  const { data: awsProfiles = [], refetch } = useAwsProfiles();
  // One value for both dialogs, so they cannot be open together; undefined means neither.
  const [dialog, setDialog] = useState<'accessKey' | 'sso'>();
  const close = () => setDialog(undefined);

  const add = (account: SavedAccountInput) => {
    // The last argument points out an account that is there already. It can match for access keys
    // only, and comparing by label works because `candidateOfFile` uses the profile's name as the
    // label. For an SSO profile it is false for each account.
    const { id } = keepAccount(
      account,
      undefined,
      // The dialog for new keys has saved theirs already.
      (one) => account.authMethod === 'accessKey' && usesAwsProfile(one, account.label),
    );
    // Outside a dialog there is no callback, and the account is simply kept.
    onProfileAdded?.(id);
  };

  // AWS profiles come first, then SSO ones. If an account uses the AWS profile 'work', the files'
  // profiles 'work' and 'test' leave only 'test' to offer.
  const candidates = [
    ...awsProfiles
      .filter(({ profileName }) => !accounts.some((account) => usesAwsProfile(account, profileName)))
      .map(({ profileName, region }) => candidateOfFile(profileName, region)),
    ...ssoProfiles
      .filter((profile) => !accounts.some((account) => isSameSsoIdentity(profile, account)))
      .map(
        (profile): Candidate => ({
          account: accountInputOf(profile),
          detail: `SSO · ${profile.accountId} · ${profile.roleName}`,
        }),
      ),
  ];
  // The dialogs stand beside the menu and not inside it, so they stay when it closes after a
  // choice. Each is mounted only while it is asked for, so opening it again starts it anew.
  return (
    <>
      <DropdownMenu
        // Other programs write the AWS files too.
        onOpenChange={(isOpen) => isOpen && void refetch()}
      >
        <DropdownMenuTrigger asChild>
          <Button variant="link" className="ml-auto no-underline">
            <Plus aria-hidden />
            <span>
              Add <span className="sr-only">saved </span>profile
            </span>
          </Button>
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" className="w-72">
          {candidates.length > 0 && (
            <>
              <DropdownMenuLabel>Configured profiles</DropdownMenuLabel>
              {candidates.map(({ account, detail }) => (
                <AccountItem
                  key={`${account.label} ${detail}`}
                  method={account.authMethod}
                  label={account.label}
                  detail={detail}
                  isChecked={false}
                  onSelect={() => add(account)}
                />
              ))}
              <DropdownMenuSeparator />
            </>
          )}
          <DropdownMenuItem onSelect={() => setDialog('accessKey')}>
            <AuthMethodIcon method="accessKey" />
            Create access-key profile
          </DropdownMenuItem>
          <DropdownMenuItem onSelect={() => setDialog('sso')}>
            <AuthMethodIcon method="sso" />
            <span>
              Connect another AWS SSO profile
              <span className="block text-muted text-xs">
                {onProfileAdded ? 'Signs you in to it, and closes this dialog.' : 'Signs you in to it.'}
              </span>
            </span>
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <Suspense>
        {dialog === 'accessKey' && (
          <CreateAwsProfileDialog
            open
            onClose={close}
            onProfileCreated={({ profileName, region }) => add(candidateOfFile(profileName, region).account)}
          />
        )}
        {dialog === 'sso' && <SSOOnboardingModal open onOpenChange={close} />}
      </Suspense>
    </>
  );
}

/**
 * Serves the rows of the menu and a profile that was just created, so both are saved alike. The
 * default steps in only where the region is undefined: 'test' without one becomes an access-key
 * account labelled 'test' in us-east-1, with the detail 'AWS CLI · us-east-1'.
 */
function candidateOfFile(profileName: string, region = 'us-east-1'): Candidate {
  return {
    account: { label: profileName, profileName, authMethod: 'accessKey', region },
    detail: `AWS CLI · ${region}`,
  };
}
