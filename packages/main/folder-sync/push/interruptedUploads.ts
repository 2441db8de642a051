import { stat } from 'node:fs/promises';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { lastingClient } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { isReadOnly } from '../../workbench/index.ts';
import { mayGoOnByItself } from '../ownProfiles.ts';
import { RunRecord } from '../run/runRecord.ts';
import { hashEntryOf } from '../scan/hashEntries.ts';
import { LocalPathPresence } from '../scan/localPathPresence.ts';
import { PathPatterns } from '../scan/pathPatterns.ts';
import type { FolderSyncServices } from '../services.ts';
import { discardUpload, discardUploads, isReachable, tryAbort } from '../steps/discardUpload.ts';
import type { LargeUpload } from '../steps/largeUpload.ts';
import { isResumable } from '../steps/pendingUpload.ts';
import type { UploadScope } from '../steps/sendOnce.ts';
import { uploadInParts } from '../steps/uploadInParts.ts';
import type { PendingUploadEntry } from '../store/pendingUploads.ts';
import type { SyncStore } from '../store/syncStore.ts';
import type { SyncEvents } from '../syncEvents.ts';

/** Uploads in parts that no run has ended: goes on with them, or has the server throw their parts away. */
export class InterruptedUploads {
  readonly #services: FolderSyncServices;
  readonly #store: SyncStore;
  readonly #events: Pick<SyncEvents, 'error'>;
  #draining: Promise<void> | undefined;

  constructor(services: FolderSyncServices, store: SyncStore, events: Pick<SyncEvents, 'error'>) {
    this.#services = services;
    this.#store = store;
    this.#events = events;
  }

  /**
   * Goes on with what a profile's runs have left and the file still is; the rest is thrown away. Runs do the same for the
   * files that they send: call it after a sign-in for profiles that do not sync by themselves or are switched off, through the
   * engine's `claim`, so that it can be stopped, and a run takes its place. Nobody need wait for it, and it never fails.
   */
  async recover(profile: FolderSyncProfile, signal: AbortSignal): Promise<void> {
    const scope = this.#scopeFor(profile, signal);
    const entries = this.#store.pendingUploads.getPendingUploads(profile.id);
    if (!scope || entries.length === 0) return;
    const folder = new LocalPathPresence(profile.localPath, () =>
      this.#store.hashCaches.getDrives(profile.id),
    );
    for (const entry of entries) {
      if (signal.aborted) return;
      await this.#recoverUpload(scope, entry, folder, signal).catch((error) =>
        console.warn(`[folderSync] The upload of ${entry.s3Key} goes on later:`, messageOf(error)),
      );
    }
  }

  /** Throws away what a profile has left that is about to be deleted, or was. What cannot be reached is tried again later. */
  async abandon(profileId: string): Promise<void> {
    await discardUploads(this.#context, profileId);
  }

  /** Throws away what profiles have left that are gone, and tries again what could not be thrown away and is due. */
  async drainPendingAborts(): Promise<void> {
    this.#draining ??= this.#drain().finally(() => {
      this.#draining = undefined;
    });
    await this.#draining;
  }

  async #drain(): Promise<void> {
    await this.#discardOrphans();
    for (const record of this.#store.pendingAborts.getDuePendingAborts()) {
      const attempts = await tryAbort(this.#context, record);
      if (attempts !== 10 && (attempts ?? 1) % 25 !== 0) continue;
      this.#events.error(
        record.profileId,
        `Multipart cleanup for "${record.s3Key}" is still pending after ${attempts} attempts. Tracking is retained and retries will continue.`,
      );
    }
  }

  /** A profile may be deleted while its server is out of reach, and a damaged record is lost. */
  async #discardOrphans(): Promise<void> {
    const { pendingUploads, profiles } = this.#store;
    for (const entry of pendingUploads.getPendingUploads()) {
      if (!profiles.getProfile(entry.profileId) && isReachable(this.#services, entry))
        await discardUpload(this.#context, entry, 'Profile deleted; multipart cleanup pending');
    }
  }

  get #context() {
    return { services: this.#services, store: this.#store };
  }

  /** Nothing when the signed-in user has no say in the profile, or may change nothing. */
  #scopeFor(profile: FolderSyncProfile, signal: AbortSignal): UploadScope | undefined {
    const { identity, workbench } = this.#services;
    const owner = identity.currentOwner();
    if (!owner || isReadOnly(workbench) || !mayGoOnByItself(profile, this.#services)) return undefined;
    const client = lastingClient(this.#services, { signal, onWaiting() {} });
    const oddKeys = this.#store.hashCaches.getOddKeys(profile.id);
    return { ...this.#context, profile, owner, client, oddKeys };
  }

  async #recoverUpload(
    scope: UploadScope,
    entry: PendingUploadEntry,
    folder: LocalPathPresence,
    signal: AbortSignal,
  ): Promise<void> {
    const { relPath, md5 = '', contentType = '' } = entry;
    const absolutePath = await folder.find(relPath).catch((error) => {
      // The file's drive may be back soon, but nobody may ever plug it in again for a profile that was switched off.
      if (scope.profile.enabled) throw error;
      return undefined;
    });
    if (!absolutePath || !new PathPatterns(scope.profile).isSynced(relPath))
      return await discardUpload(scope, entry, 'The file is not synced any more');
    const { size, mtimeMs } = await stat(absolutePath);
    const upload: LargeUpload = {
      upload: { relPath, absolutePath, size, md5 },
      condition: {
        IfMatch: entry.expectedRemoteEtag,
        IfNoneMatch: entry.expectedRemoteAbsent ? '*' : undefined,
      },
      contentType,
      metadata: {},
      isOnlyResumed: true,
    };
    if (!isResumable(scope, upload, entry))
      return await discardUpload(scope, entry, 'Multipart cannot be resumed safely');
    const eTag = await uploadInParts(scope, upload, { signal, onProgress() {} });
    const record = new RunRecord(this.#store, scope.profile);
    record.keep(relPath, hashEntryOf({ size, mtimeMs, md5 }, eTag));
    await record.write();
  }
}
