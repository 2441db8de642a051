/*
 * Turns events from the main process into updates of two cached answers. News of what runs is
 * written straight into the runs, while news of profiles, conflicts and confirmations makes the
 * profiles be read again. The end of a run and an error concern both: the profiles are read first
 * and the runs changed after that. Subscriptions and the timer belong to one effect, which ends
 * them together.
 */
import type { FolderSyncProgress } from '@corvane/bridge/folder-sync/events.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { refreshListings } from '../objects/index.ts';
import { profilesKey, runsKey, type SyncRuns } from './useFolderSync.ts';

/** A run can find thousands of conflicts at once. */
const pause = 100;
/**
 * Only the newest errors are kept, so a profile that fails again and again cannot make the list
 * grow without end.
 */
const mostErrors = 50;

/** Keeps what the window knows of folder sync up to date. */
export function useFolderSyncEvents(): void {
  const queryClient = useQueryClient();
  useEffect(() => {
    let reading: ReturnType<typeof setTimeout> | undefined;
    const readProfiles = () => {
      // The first event starts the timer and later ones join it without pushing it back: events at
      // 0, 40 and 90 ms lead to one read at 100 ms, and a steady stream cannot put the read off
      // forever.
      reading ??= setTimeout(() => {
        reading = undefined;
        void queryClient.invalidateQueries({ queryKey: profilesKey });
      }, pause);
    };
    // Merges the edited fields over the cached runs. Where none are cached, `edit` is not called
    // and the runs are requested instead.
    const change = (edit: (runs: SyncRuns) => Partial<SyncRuns>) => {
      const changed = queryClient.setQueriesData<SyncRuns>(
        { queryKey: runsKey },
        (runs) => runs && { ...runs, ...edit(runs) },
      );
      // The runs could not be read before.
      if (!changed.some(([, runs]) => runs)) void queryClient.invalidateQueries({ queryKey: runsKey });
    };
    /** Shows at once what has happened and how the profile stands since: nothing jumps twice. */
    const changeWithProfiles = async (edit: (runs: SyncRuns) => Partial<SyncRuns>) => {
      // This settles once the active queries have been fetched again, even if that fails, so the
      // edit is made in either case.
      await queryClient.invalidateQueries({ queryKey: profilesKey });
      change(edit);
    };
    // Gives nothing while the profiles are unread or when the id is not among them. Callers cope
    // with that: no listing is refreshed, and an error gets `null` as its last sync.
    const findProfile = (profileId: string) => {
      const known = queryClient.getQueriesData<{ profiles: FolderSyncProfile[] }>({ queryKey: profilesKey });
      return known.flatMap(([, data]) => data?.profiles ?? []).find(({ id }) => id === profileId);
    };
    const showObjects = (profileId: string) => {
      const bucketName = findProfile(profileId)?.bucketName;
      if (bucketName) refreshListings(queryClient, bucketName);
    };

    // The latest event of each profile, compared by identity. The end of a run is written only
    // after a read; if another event of that profile came in between, its entry is no longer `run`
    // and the newer progress stays.
    const lastTold = new Map<string, FolderSyncProgress>();
    const ends = [
      api.onFolderSyncProgress((run) => {
        const { profileId, phase } = run;
        lastTold.set(profileId, run);
        const withoutIts = <Item extends { profileId: string }>(items: Item[]) =>
          items.filter((one) => one.profileId !== profileId);
        if (phase === 'done') {
          void changeWithProfiles(({ progress }) => ({
            // The next run may have begun meanwhile.
            progress: lastTold.get(profileId) === run ? withoutIts(progress) : progress,
          }));
          showObjects(profileId);
          return;
        }
        change(({ progress, errors }) => ({
          progress: [...withoutIts(progress), run],
          // A run that begins finds out for itself what is still wrong.
          errors: phase === 'scanning' ? withoutIts(errors) : errors,
        }));
      }),
      api.onFolderSyncError((error) => {
        // Looked up before the profiles are read again, so this is the time that was known when
        // the error arrived.
        const { lastSyncAt = null } = findProfile(error.profileId) ?? {};
        void changeWithProfiles(({ errors }) => ({
          errors: [...errors, { ...error, lastSyncAt }].slice(-mostErrors),
        }));
      }),
      api.onFolderSyncPullProblems((news) =>
        change(({ pullProblems }) => ({
          pullProblems: [...pullProblems.filter(({ profileId }) => profileId !== news.profileId), news],
        })),
      ),
      api.onFolderSyncGlobalProgress((globalProgress) => change(() => ({ globalProgress }))),
      api.onFolderSyncFileQueue((fileQueue) => change(() => ({ fileQueue }))),
      api.onFolderSyncProfilesChanged(readProfiles),
      api.onFolderSyncPollingMode(readProfiles),
      api.onFolderSyncConflict(readProfiles),
      api.onFolderSyncPendingConfirmation(readProfiles),
    ];
    return () => {
      clearTimeout(reading);
      for (const end of ends) end();
    };
  }, [queryClient]);
}
