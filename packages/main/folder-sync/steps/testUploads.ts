import { createHash } from 'node:crypto';
import { readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { lastingClient } from '../../connections/index.ts';
import type { PlannedUpload } from '../plan/planPush.ts';
import { LocalPathPresence } from '../scan/localPathPresence.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';
import { TestFolderSync } from '../testFolderSync.ts';
import { createBucketQuestions, type RunScope } from './step.ts';
import { uploadFile } from './uploadFile.ts';

/** For tests: a computer that syncs files one by one, and keeps what it knows of them. */
export class TestUploads extends TestFolderSync {
  /** Stops a file, and not the run. */
  readonly stop = new AbortController();
  /** By path. What is deleted here was lost, as in a crash. */
  readonly known = new Map<string, HashCacheEntry>();
  /** Why each upload waits. */
  readonly waits: (string | undefined)[] = [];
  #client: RunScope['client'] | undefined;

  scope(changes: Partial<RunScope> = {}): RunScope {
    this.#client ??= lastingClient(this.services, {
      signal: new AbortController().signal,
      onWaiting: (reason) => this.waits.push(reason),
    });
    return {
      services: this.services,
      store: this.store,
      profile: this.profile,
      deviceId: 'this-computer',
      owner: this.identity.currentOwner()!,
      client: this.#client,
      bucket: createBucketQuestions(),
      oddKeys: new Map(),
      folder: new LocalPathPresence(this.folder, () => []),
      ...changes,
    };
  }

  /** A file as a run has read it. */
  plan(relPath: string): PlannedUpload {
    const absolutePath = join(this.folder, relPath);
    const { size, mtimeMs } = statSync(absolutePath);
    const md5 = createHash('md5').update(readFileSync(absolutePath)).digest('hex');
    return { relPath, absolutePath, size, mtimeMs, md5, cached: this.known.get(relPath) };
  }

  async upload(plan: PlannedUpload | string, scope = this.scope(), approved?: SyncConflict) {
    const upload = typeof plan === 'string' ? this.plan(plan) : plan;
    const control = { signal: this.stop.signal, onProgress() {} };
    this.store.announcedUploads.announce('photos', [upload]);
    const outcome = await uploadFile(scope, upload, control, approved);
    const { relPath, size, mtimeMs, md5 } = upload;
    if (outcome.kind === 'synced') this.known.set(relPath, { size, mtimeMs, md5, eTag: outcome.eTag });
    return outcome;
  }
}
