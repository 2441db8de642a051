/*
 * Draws the button and the menu behind it, with rows from three sources: the saved accounts, the
 * SSO profiles of their store, and the profiles read from the AWS files. Choosing a row to switch
 * to or to delete does not act at once. The action is kept in a ref and runs when the menu has
 * closed, so that a cover, a question or a message does not compete with the menu for the focus.
 * Nothing is written back here after a switch: the label and the check marks follow the stores
 * that the switch changes.
 */
import { ChevronDown } from 'lucide-react';
import { useRef, useState } from 'react';
import { useStore } from 'zustand';
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../../ui/index.ts';
import { AccountItem } from '../accounts/AccountItem.tsx';
import { AuthMethodIcon } from '../accounts/AuthMethodIcon.tsx';
import { describeAccount } from '../accounts/describeAccount.ts';
import { NewProfileItems } from '../accounts/NewProfileItems.tsx';
import { useAwsProfiles } from '../aws-profiles/useAwsProfiles.ts';
import { SessionExpiryBadge } from '../session/SessionExpiryBadge.tsx';
import { switchToAwsProfile } from '../session/switchToAwsProfile.ts';
import { type SwitchResult, switchToSavedAccount } from '../session/switchToSavedAccount.ts';
import { switchToSsoProfile } from '../session/switchToSsoProfile.ts';
import { authMethodStore } from '../stores/authMethodStore.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { accountOfSsoProfile, ssoProfilesStore } from '../stores/ssoProfilesStore.ts';
import type { Deletable } from './deleteProfile.ts';
import { ProfileDeletion } from './ProfileDeletion.tsx';
import { useProfileSwitch } from './useProfileSwitch.ts';

/** The menu that tells who is signed in, and switches to another identity. */
export function AwsProfileSwitcher() {
  // Null while nobody is signed in, which the label below turns into its `none` entry.
  const method = useStore(authMethodStore, (state) => state.currentMethod);
  // With an `endpointUrl` the session is not one of an AWS profile, even if the names are equal.
  // That is why the rows of the AWS files test for it before they show a check mark.
  const { profileName, endpointUrl } = useStore(credentialsStore);
  const { accounts, activeAccountId } = useStore(savedAccountsStore);
  const { profiles: ssoProfiles, activeProfileId } = useStore(ssoProfilesStore);
  // The list is empty until the first answer has come, so the menu says `No access key profiles`
  // during that time too.
  const { data: awsProfiles = [], refetch } = useAwsProfiles();
  const runSwitch = useProfileSwitch();
  // Controlled here rather than by the menu, because asking for a deletion and renewing a session
  // have to close it from code.
  const [open, setOpen] = useState(false);
  // Kept apart from `deletable`, so that closing the question does not take away the profile it
  // still names.
  const [asksToDelete, setAsksToDelete] = useState(false);
  /** Stays while the question fades. */
  const [deletable, setDeletable] = useState<Deletable>();

  const changeOpen = (next: boolean) => {
    // The known profiles stay visible while the fresh list is fetched, so opening does not wait
    // for it.
    setOpen(next);
    // Other programs write the AWS files too.
    if (next) void refetch();
  };
  /** What was chosen waits until the menu is gone and its button has the focus, which then comes back there. */
  const chosen = useRef<() => void>(undefined);
  // Called while rendering, and answers the handler for the row. Choosing `play` only stores the
  // call of `switchToAwsProfile`; the menu closes by itself on a choice, and `onCloseAutoFocus`
  // then runs what was stored.
  const switchBy = (switchTo: () => Promise<SwitchResult>) => () => {
    chosen.current = () => runSwitch(switchTo);
  };
  // Unlike a choice of the row, this has to close the menu itself. Without `setOpen(false)` the
  // stored action would wait until the user closes the menu.
  const askToDelete = (profile: Deletable) => {
    chosen.current = () => {
      setDeletable(profile);
      setAsksToDelete(true);
    };
    setOpen(false);
  };

  // `||` rather than `??` lets empty names fall through as well. With the method `cli`, no active
  // account and the profile name `''`, the button reads `CLI Profile`.
  const label = {
    sso: ssoProfiles.find(({ id }) => id === activeProfileId)?.name || profileName || 'SSO Profile',
    cli: accounts.find(({ id }) => id === activeAccountId)?.label || profileName || 'CLI Profile',
    accessKey: profileName || 'Access Keys',
    none: 'Select Profile',
  }[method ?? 'none'];

  // The question is a sibling of the menu, not a child of its content, since that content is
  // removed on closing and would take the question along.
  return (
    <>
      <DropdownMenu open={open} onOpenChange={changeOpen}>
        <DropdownMenuTrigger asChild>
          <Button
            variant="outline"
            size="sm"
            aria-label={`AWS profile switcher: ${label}`}
            title={label}
            className="max-w-48"
          >
            <AuthMethodIcon method={method ?? 'accessKey'} className="text-muted" />
            <span className="truncate">{label}</span>
            <ChevronDown aria-hidden className="text-muted" />
          </Button>
        </DropdownMenuTrigger>
        <DropdownMenuContent
          align="end"
          className="w-80"
          onCloseAutoFocus={() => {
            // Runs at every closing. After Escape nothing has been stored, and the call does
            // nothing.
            chosen.current?.();
            // Without this, closing the menu later with no choice would repeat the last switch or
            // deletion.
            chosen.current = undefined;
          }}
        >
          {accounts.length > 0 && (
            <DropdownMenuGroup>
              <DropdownMenuLabel>SAVED ACCOUNTS</DropdownMenuLabel>
              {accounts.map((account) => (
                <AccountItem
                  key={account.id}
                  method={account.authMethod}
                  label={account.label}
                  detail={describeAccount(account)}
                  isChecked={account.id === activeAccountId}
                  onSelect={switchBy(() => switchToSavedAccount(account))}
                >
                  <SessionExpiryBadge
                    account={account}
                    tabIndex={-1}
                    onReauthenticate={() => setOpen(false)}
                  />
                </AccountItem>
              ))}
              <DropdownMenuSeparator />
            </DropdownMenuGroup>
          )}
          <DropdownMenuGroup>
            <DropdownMenuLabel>SSO PROFILES</DropdownMenuLabel>
            {ssoProfiles.length === 0 && (
              <DropdownMenuItem inset disabled>
                No SSO profiles
              </DropdownMenuItem>
            )}
            {ssoProfiles.map((profile) => (
              <AccountItem
                key={profile.id}
                method="sso"
                kind="SSO profile"
                label={profile.name}
                detail={profile.accountName || profile.accountId}
                isChecked={method === 'sso' && profile.id === activeProfileId}
                onSelect={switchBy(() => switchToSsoProfile(profile))}
                deletion={{
                  label: `Delete SSO profile ${profile.name}`,
                  title: 'Delete profile',
                  // The key, `sso` here and `accessKey` for the AWS files, is what `isOfSession`
                  // and `ProfileDeletion` tell the two kinds apart by.
                  ask: () => askToDelete({ sso: profile }),
                }}
              >
                <SessionExpiryBadge
                  account={accountOfSsoProfile(profile)}
                  tabIndex={-1}
                  onReauthenticate={() => setOpen(false)}
                />
              </AccountItem>
            ))}
          </DropdownMenuGroup>
          <DropdownMenuSeparator />
          <DropdownMenuGroup>
            <DropdownMenuLabel>ACCESS KEY PROFILES</DropdownMenuLabel>
            {awsProfiles.length === 0 && (
              <DropdownMenuItem inset disabled>
                No access key profiles
              </DropdownMenuItem>
            )}
            {awsProfiles.map((profile) => (
              <AccountItem
                key={profile.profileName}
                method="accessKey"
                kind="AWS profile"
                label={profile.profileName}
                detail={profile.region || 'No region'}
                isChecked={method === 'accessKey' && !endpointUrl && profile.profileName === profileName}
                onSelect={switchBy(() => switchToAwsProfile(profile))}
                deletion={{
                  label: `Delete AWS profile ${profile.profileName}`,
                  title: 'Delete AWS profile',
                  // `isOfSession` applies the same conditions as `isChecked` above, so the checked
                  // row is the one whose deletion ends the session. Change the two together.
                  ask: () => askToDelete({ accessKey: profile }),
                }}
              />
            ))}
          </DropdownMenuGroup>
          <DropdownMenuSeparator />
          <DropdownMenuGroup>
            <NewProfileItems />
          </DropdownMenuGroup>
        </DropdownMenuContent>
      </DropdownMenu>
      {deletable && (
        <ProfileDeletion profile={deletable} open={asksToDelete} onClose={() => setAsksToDelete(false)} />
      )}
    </>
  );
}
