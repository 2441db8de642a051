/*
 * Lets the user lock accounts against changes, unlock them, or allow changes for a while. The
 * guards are read as a record keyed by sign-in name, and `AccountList` joins them with the saved
 * accounts and the current sign-in. Each row sends its own change, and what still runs after a
 * lock is passed up to the list, which shows one notice for all rows. If the record cannot be
 * read, the panel offers only to begin a new one.
 */
import { joinList } from '@corvane/bridge/joinList.ts';
import type { ProfileGuard } from '@corvane/bridge/workbench/profileGuard.ts';
import { useState } from 'react';
import { useStore } from 'zustand';
import { messageOf } from '../../answers/messageOf.ts';
import {
  AuthMethodIcon,
  credentialsStore,
  describeAccount,
  type SavedAccount,
  savedAccountsStore,
  signInNameOf,
} from '../../connections/index.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { formatTime } from '../../text/formatDateTime.ts';
import {
  askToConfirm,
  Badge,
  Button,
  InlineNotice,
  NoticeButton,
  PageState,
  Switch,
  useToast,
} from '../../ui/index.ts';
import { openTransfersPanel } from '../../window/index.ts';
import { useProfileGuard, WorkbenchPanel } from '../../workbench/index.ts';
import { AllowForMenu } from './AllowForMenu.tsx';
import { useGuardChanges, useProfileGuards } from './useProfileGuards.ts';

/** Locks and unlocks each account that the user has, whoever is signed in. */
export function ReadOnlyAccounts() {
  const reading = useProfileGuards();
  return (
    <WorkbenchPanel
      panel="read-only"
      title="Read-only accounts"
      description="Corvane refuses every change in an account that is read-only. Other programs, and colleagues, are not held back."
    >
      {reading.isPending ? (
        <PageState variant="loading" title="Loading the accounts" />
      ) : reading.isLoadingError ? (
        <DamagedRecord reason={reading.error.message} />
      ) : (
        <AccountList guards={reading.data.guards} />
      )}
    </WorkbenchPanel>
  );
}

/** Without its record the program cannot tell what is locked, and so changes nothing anywhere. */
function DamagedRecord({ reason }: { reason: string }) {
  const { push } = useToast();
  const { beginAnew } = useGuardChanges();
  // The question is asked within the guarded action, so `isPending` covers the open dialog as well
  // as the request.
  const { run, isPending } = useSingleFlight(async () => {
    const isSure = await askToConfirm({
      title: 'Begin a new record?',
      message:
        'All accounts can be changed again then, until you lock them anew, and the schedules of security scans are gone. The damaged file is kept beside the new one.',
      confirmLabel: 'Begin a new record',
    });
    // A no ends here and leaves the damaged record as it is.
    if (!isSure) return;
    try {
      await beginAnew();
    } catch (error) {
      push({ variant: 'error', title: 'No new record', message: messageOf(error, '') });
    }
  });
  return (
    <InlineNotice variant="danger" title="Nobody knows which accounts are read-only">
      <p>Until that is mended, every change is refused, in all accounts. {reason}</p>
      <NoticeButton loading={isPending} onClick={run}>
        Begin a new record…
      </NoticeButton>
    </InlineNotice>
  );
}

/**
 * Guards are found by sign-in name, neither by label nor by account id, so rows and guards must
 * both use `signInNameOf`.
 */
function AccountList({ guards }: { guards: Record<string, ProfileGuard> }) {
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  const active = useProfileGuard()?.profile;
  const { endpointUrl } = useStore(credentialsStore);
  // Shared by all rows. Each switch replaces the list with its own answer, so a later one with
  // nothing running makes the notice go away.
  const [running, setRunning] = useState<readonly string[]>([]);
  // Who has signed in without saving that is no saved account, and can be locked all the same.
  const isUnsaved = active !== undefined && !accounts.some((account) => signInNameOf(account) === active);
  // Names of accounts are free text. A plain lookup for an account called 'constructor' would find
  // the inherited member of Object, whereas `hasOwn` gives undefined for it.
  const guardOf = (profile: string) => (Object.hasOwn(guards, profile) ? guards[profile] : undefined);
  return (
    <>
      <ul aria-label="Accounts" className="divide-y divide-line rounded-md border border-line">
        {isUnsaved && (
          <AccountRow
            profile={active}
            label={active === 'active profile' ? 'This sign-in' : active}
            detail={endpointUrl ? 'S3-compatible · not saved' : 'Not saved'}
            isActive
            guard={guardOf(active)}
            onLocked={setRunning}
          />
        )}
        {accounts.map((account) => {
          // This name finds the guard and marks the account that is signed in. The label is only
          // for display.
          const profile = signInNameOf(account);
          return (
            <AccountRow
              key={account.id}
              profile={profile}
              label={account.label}
              detail={describeAccount(account)}
              account={account}
              isActive={profile === active}
              guard={guardOf(profile)}
              onLocked={setRunning}
            />
          );
        })}
      </ul>
      {running.length > 0 && (
        <InlineNotice variant="warning" title="What has begun goes on" className="mt-3">
          <p>The lock does not stop {joinList(running)}. You can stop each of them yourself.</p>
          <NoticeButton onClick={openTransfersPanel}>Open Transfers</NoticeButton>
        </InlineNotice>
      )}
    </>
  );
}

interface RowProps {
  profile: string;
  label: string;
  detail: string;
  /**
   * Missing for a sign-in that was not saved. The row then shows the icon for access keys.
   */
  account?: SavedAccount;
  isActive: boolean;
  /**
   * Undefined if the record has nothing about the account, which then counts as not read-only.
   */
  guard: ProfileGuard | undefined;
  /** Gets what still runs after the account was locked. */
  onLocked: (running: readonly string[]) => void;
}

/**
 * Shows the state of one account and changes it. The switch has no state of its own: it shows what
 * the guards say, so after a failed change it still stands where it stood.
 */
function AccountRow({ profile, label, detail, account, isActive, guard, onLocked }: RowProps) {
  const { push } = useToast();
  const { setReadOnly, allowFor } = useGuardChanges();
  // Locking, unlocking and allowing share this one runner. While one of them is under way,
  // `isPending` disables the switch and puts the button beside it into its loading state.
  const { run, isPending } = useSingleFlight(async (change: () => Promise<unknown>) => {
    try {
      await change();
    } catch (error) {
      push({ variant: 'error', title: `${label} stays as it was`, message: messageOf(error, '') });
    }
  });
  // Serves both directions of the switch and the button that refuses changes again. An answer
  // without `running` counts as an empty list, which clears an earlier notice.
  const lock = (readOnly: boolean) =>
    run(async () => onLocked((await setReadOnly({ profile, readOnly })).running ?? []));

  // Stays true while changes are allowed for a time, so the switch remains on during that time.
  const isLocked = guard?.readOnly === true;
  const { unlockedUntil = 0 } = guard ?? {};
  // An allowance counts only for a locked account and ends at its exact time. With `unlockedUntil`
  // at 10:15, changes are shown as allowed at 10:14 and no longer at 10:15. A missing time becomes
  // 0, which is long past. The clock is read when the row renders.
  const isAllowed = isLocked && unlockedUntil > Date.now();
  return (
    <li className="flex min-h-14 flex-wrap items-center gap-3 px-3 py-2">
      <AuthMethodIcon method={account?.authMethod ?? 'accessKey'} className="size-4 text-muted" />
      <span className="min-w-32 flex-1">
        <span className="flex items-center gap-2">
          <span className="truncate font-medium">{label}</span>
          {isActive && <Badge variant="secondary">Signed in</Badge>}
        </span>
        <span className="block truncate text-muted text-xs">{detail}</span>
      </span>
      <div className="ml-auto flex flex-wrap items-center justify-end gap-3">
        {isAllowed ? (
          <>
            <span className="text-warning text-xs">Changes allowed until {formatTime(unlockedUntil)}</span>
            <Button variant="outline" size="sm" loading={isPending} onClick={() => lock(true)}>
              Refuse changes again
            </Button>
          </>
        ) : (
          isLocked && (
            <AllowForMenu
              isPending={isPending}
              onAllow={(minutes) => run(() => allowFor({ profile, minutes }))}
            />
          )
        )}
        <Switch
          aria-label={`${label} is read-only`}
          checked={isLocked}
          disabled={isPending}
          onCheckedChange={lock}
        />
      </div>
    </li>
  );
}
