/*
 * Starts folder syncs through the window's `api` and times them inside the page, so the way
 * between test and page is not counted. A profile has to be saved before its id can be synced.
 * Both ways to run a sync wait for its end and read the profile back, and its last status decides
 * whether the time is returned or an error thrown.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { Page } from 'playwright-core';

/** Lets a folder be synced whenever it is asked for. */
export async function saveSyncProfile(
  page: Page,
  place: Pick<FolderSyncProfile, 'id' | 'localPath' | 'bucketName' | 's3Prefix'>,
): Promise<void> {
  // The call reports a failure in its reply, which is turned into an exception outside the page.
  const { error } = await page.evaluate(
    (given) =>
      api.folderSyncSaveProfile({
        ...given,
        name: given.id,
        region: 'us-east-1',
        enabled: true,
        autoSync: false,
        excludePatterns: [],
        lastSyncAt: null,
        lastSyncStatus: null,
        lastSyncError: null,
        createdAt: '',
      }),
    place,
  );
  if (error) throw new Error(error);
}

/** Answers how long the run took, and each of the requests that came meanwhile. */
export async function syncOnce(page: Page, id: string): Promise<{ time: number; requests: number[] }> {
  const { profile, ...run } = await page.evaluate(async (id) => {
    const requests: number[] = [];
    const start = performance.now();
    await api.folderSyncSyncNow(id);
    // Asks at least once, and again as soon as the last answer is there. The question takes no id,
    // so the loop goes on until no sync at all is reported as active.
    for (let isActive = true; isActive; ) {
      const asked = performance.now();
      isActive = (await api.folderSyncHasActiveSyncs()).active;
      requests.push(performance.now() - asked);
    }
    const time = performance.now() - start;
    const { profiles } = await api.folderSyncGetProfiles();
    return { time, requests, profile: profiles.find((profile) => profile.id === id) };
  }, id);
  requireSynced(profile);
  return run;
}

/** Answers how long the run took, and asks nothing meanwhile. */
export async function syncUndisturbed(page: Page, id: string): Promise<number> {
  const { time, profile } = await page.evaluate(async (id) => {
    const ended = Promise.withResolvers<void>();
    // Listens before the sync starts, since a short run could otherwise send its "done" before
    // anybody hears it.
    const stopListening = api.onFolderSyncProgress(({ profileId, phase }) => {
      if (profileId === id && phase === 'done') ended.resolve();
    });
    const start = performance.now();
    await api.folderSyncSyncNow(id);
    await ended.promise;
    const time = performance.now() - start;
    stopListening();
    const { profiles } = await api.folderSyncGetProfiles();
    return { time, profile: profiles.find((profile) => profile.id === id) };
  }, id);
  requireSynced(profile);
  return time;
}

/**
 * A missing profile fails as well, and so does a status that is still null as it was saved.
 */
function requireSynced(profile: FolderSyncProfile | undefined): void {
  if (profile?.lastSyncStatus !== 'success') throw new Error(profile?.lastSyncError ?? 'Nothing was synced.');
}
