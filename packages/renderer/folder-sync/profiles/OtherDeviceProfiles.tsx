/*
 * Asks the bridge for sync profiles that belong to other computers and draws them as a read-only
 * list. OtherDeviceProfiles owns the request and settles which of three things is seen: nothing, a
 * warning with a retry, or the section. Its data is spread into Profiles, which puts a sentence
 * chosen by explain above one DeviceProfile row for each entry. Nothing here changes a profile.
 */
import type { OtherDeviceProfile } from '@corvane/bridge/folder-sync/profiles.ts';
import { visibleName, visibleText } from '@corvane/bridge/visibleText.ts';
import { useRead } from '../../requests/index.ts';
import { InlineNotice, NoticeButton, Section } from '../../ui/index.ts';
import { addressOf } from '../addressOf.ts';
import { refusable } from '../refusable.ts';
import { SyncStatusBadge } from './SyncStatusBadge.tsx';

/** The profiles of the user's other computers. Nothing where no account service knows of them. */
export function OtherDeviceProfiles() {
  // With no retries a failure is shown at once, and trying again is left to the button in the
  // notice. Zero for both times means that an answer is not reused when the section is opened
  // again.
  const reading = useRead({
    key: ['folderSyncOtherDevices'],
    request: () => refusable(api.folderSyncGetOtherDeviceProfiles()),
    reason: 'Could not load other devices',
    isGlobal: true,
    retries: 0,
    staleTime: 0,
    gcTime: 0,
  });
  // A failed reading passes this test on purpose of its shape: only pending, or success with
  // available false, hides the section. The status is checked before data is touched, since data
  // exists only after success.
  if (reading.isPending || (reading.isSuccess && !reading.data.available)) return null;
  return (
    <Section title="On your other devices">
      {reading.isSuccess ? (
        <Profiles {...reading.data} />
      ) : (
        <InlineNotice variant="warning">
          Could not load profiles from other devices: {reading.error.message}
          <NoticeButton loading={reading.isFetching} onClick={() => reading.refetch()}>
            Try again
          </NoticeButton>
        </InlineNotice>
      )}
    </Section>
  );
}

function Profiles({ signedIn, profiles }: { signedIn: boolean; profiles: readonly OtherDeviceProfile[] }) {
  return (
    <>
      <p className="text-muted text-sm">{explain(signedIn, profiles.length)}</p>
      {profiles.length > 0 && (
        <ul aria-label="Sync profiles on other devices" className="mt-2 grid grid-cols-1 gap-2">
          {profiles.map((profile) => (
            <DeviceProfile key={`${profile.machineName}/${profile.profileId}`} profile={profile} />
          ))}
        </ul>
      )}
    </>
  );
}

/**
 * The order matters: a signed-out user with 0 profiles is asked to sign in, not told that the
 * account has none. The last text is reached only when signed in with at least one profile.
 */
function explain(signedIn: boolean, count: number): string {
  if (!signedIn) return 'Sign in to your Corvane account to see sync profiles created on your other devices.';
  if (count === 0) return 'No sync profiles on other devices for this account.';
  return 'Read-only. A profile syncs only on the device that owns its local folder; create a profile here to sync on this device.';
}

/**
 * A missing lastSyncStatus, or one that standings has no entry for, gets the neutral Idle badge.
 * The platform is left out when it is empty.
 */
function DeviceProfile({ profile }: { profile: OtherDeviceProfile }) {
  const { machineName, platform, localPath, lastSyncStatus } = profile;
  return (
    <li className="grid grid-cols-1 gap-1 rounded-md border border-line px-4 py-2 text-sm">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
        <span className="wrap-anywhere font-medium">{visibleName(machineName)}</span>
        {platform && <span className="text-muted">{visibleName(platform)}</span>}
        <SyncStatusBadge {...(standings[lastSyncStatus ?? ''] ?? { label: 'Idle', variant: 'neutral' })} />
      </div>
      <p className="wrap-anywhere select-text text-muted">
        {visibleText(`${localPath} → ${addressOf(profile)}`)}
      </p>
    </li>
  );
}

/** What that computer last said. Whether it is in step by now, only it knows. */
const standings: Partial<Record<string, Parameters<typeof SyncStatusBadge>[0]>> = {
  syncing: { label: 'Syncing', variant: 'info' },
  success: { label: 'Synced', variant: 'success' },
  error: { label: 'Error', variant: 'danger' },
};
