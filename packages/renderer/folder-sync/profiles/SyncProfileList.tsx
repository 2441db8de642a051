/*
 * Lays out the body of the sync dialog from one reading of the profiles: loading, a failure, an
 * invitation to create the first one, or a card for each. SyncProfileList hands the same sync and
 * pulls to the cards, so that they know of each other's attempts. GeneralProblem stands apart: it
 * reads errors that belong to no profile from the cached runs and lets the user dismiss them
 * there.
 */
import type { FolderSyncError } from '@corvane/bridge/folder-sync/events.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { useQueryClient } from '@tanstack/react-query';
import { FolderSync, Plus } from 'lucide-react';
import { LeftWorkNotice, useHasSyncedElsewhere } from '../../connections/index.ts';
import { Button, DialogBody, InlineNotice, NoticeButton, PageState } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import type { Pulls } from '../runs/usePulls.ts';
import type { SyncNow } from '../runs/useSyncNow.ts';
import { runsKey, type SyncRuns, type useFolderSyncProfiles, useSyncRuns } from '../useFolderSync.ts';
import { OtherDeviceProfiles } from './OtherDeviceProfiles.tsx';
import { SyncProfileCard } from './SyncProfileCard.tsx';

interface Props {
  /**
   * The whole query result, not just its data, since the error notice needs refetch and
   * isFetching.
   */
  reading: ReturnType<typeof useFolderSyncProfiles>;
  sync: SyncNow;
  pulls: Pulls;
  onNew: () => void;
  onEdit: (profile: FolderSyncProfile) => void;
}

/** All profiles of the signed-in account. */
export function SyncProfileList({ reading, sync, pulls, onNew, onEdit }: Props) {
  const { error, isFetching, refetch } = reading;
  // Undefined until a first load has succeeded. When a later one fails, the earlier profiles are
  // still in data, so the error notice and the cards are shown together.
  const known = reading.isPending || reading.isLoadingError ? undefined : reading.data;
  const isReadOnly = useReadOnlyProfileGuard();
  // Changes only the title of the empty state: a user who has synced elsewhere is told that this
  // account has none, not that there are none yet.
  const hasOthers = useHasSyncedElsewhere();
  // The loading state needs both no data and no error, or it would stand beside the failure. The
  // empty state and the cards exclude each other by the number of profiles. Other devices are
  // asked for once the profiles are known, even if there are none.
  return (
    <DialogBody className="flex flex-col gap-3">
      {isReadOnly && <ReadOnlyReason what="folder sync" />}
      <GeneralProblem />
      {error && (
        <InlineNotice variant="danger" title="The sync profiles could not be read">
          {error.message}
          <NoticeButton loading={isFetching} onClick={() => refetch()}>
            Try again
          </NoticeButton>
        </InlineNotice>
      )}

      <LeftWorkNotice kinds={['syncedFolders']} />
      {!known && !error && <PageState variant="loading" title="Reading the sync profiles" />}
      {known?.profiles.length === 0 && (
        <PageState
          variant="empty"
          className="flex-1"
          icon={<FolderSync />}
          title={hasOthers ? 'No sync profiles in this account' : 'No sync profiles yet'}
          description="Create one to start uploading a folder to S3. From then on, every change in it is in the bucket seconds later."
          action={
            <Button disabled={isReadOnly} onClick={onNew}>
              Create Profile
            </Button>
          }
        />
      )}
      {known && known.profiles.length > 0 && (
        <>
          <Button variant="outline" size="sm" className="self-end" disabled={isReadOnly} onClick={onNew}>
            <Plus aria-hidden />
            Add Profile
          </Button>
          <ul aria-label="Sync profiles" className="grid grid-cols-1 gap-3">
            {known.profiles.map((profile) => (
              <SyncProfileCard
                key={profile.id}
                profile={profile}
                known={known}
                isReadOnly={isReadOnly}
                sync={sync}
                pulls={pulls}
                onEdit={() => onEdit(profile)}
              />
            ))}
          </ul>
        </>
      )}
      {known && <OtherDeviceProfiles />}
    </DialogBody>
  );
}

/** What concerns no profile alone, such as that none could be saved. It may be over by now: only the user can tell. */
function GeneralProblem() {
  // This id marks an error that belongs to no profile. The cards match errors by their own id, so
  // it would not be seen without this notice.
  const isGeneral = ({ profileId }: FolderSyncError) => profileId === '__system__';
  // Only the last general error in the list is shown, and nothing is drawn when there is none or
  // its message is empty.
  const message = useSyncRuns(({ errors }) => errors.findLast(isGeneral)?.message);
  const queryClient = useQueryClient();
  // Takes out every general error, not just the one shown, or an earlier one would appear in its
  // place. Errors of profiles stay. It changes each cached query under runsKey, skips those
  // without data, and builds a new object so that readers see the change. Nothing is sent over the
  // bridge, so a new error of this kind brings the notice back.
  const dismiss = () =>
    queryClient.setQueriesData<SyncRuns>(
      { queryKey: runsKey },
      (runs) => runs && { ...runs, errors: runs.errors.filter((error) => !isGeneral(error)) },
    );
  return (
    message && (
      <InlineNotice variant="danger">
        {message}
        <NoticeButton onClick={dismiss}>Dismiss</NoticeButton>
      </InlineNotice>
    )
  );
}
