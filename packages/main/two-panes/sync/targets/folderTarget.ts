import { randomUUID } from 'node:crypto';
import { type Stats, unlinkSync } from 'node:fs';
import { chmod, open, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { SyncItem, SyncRow } from '@corvane/bridge/two-panes/localSync.ts';
import { nameProblem } from '@corvane/shell/dialogs/names.ts';
import { foldPath } from '../../../disk/letterCase.ts';
import { syncPartPrefix } from '../../../disk/ownFiles.ts';
import { renamePatiently } from '../../../disk/renamePatiently.ts';
import { hasOutdatedNotes } from '../../../s3/copying/contentChecks.ts';
import {
  type ActiveDownloads,
  destinationTaken,
  type ObjectFetcher,
  partialPathFor,
  placeOf,
} from '../../../transfers/index.ts';
import { contentMtimeFromMetadata } from '../../contentMtimeFromMetadata.ts';
import { foldersOf, resolveSyncLocalPath } from '../../relativePath.ts';
import type { ReviewedSync } from '../takePlan.ts';
import {
  assertLocalAbsent,
  assertLocalUnchanged,
  assertStillReviewed,
  findFolderTowards,
  isThere,
  makeFoldersTowards,
  removeFile,
} from './localFiles.ts';
import type { SyncCopy, SyncTarget } from './syncTarget.ts';
import { targetNames } from './targetNames.ts';

/** Brings objects from the bucket to the folder. */
export class FolderTarget implements SyncTarget {
  readonly #root: string;
  readonly #bucket: string;
  readonly #nameOf: (row: SyncRow) => string;
  /** The folders that the bucket's objects lie in. */
  readonly #folders = new Set<string>();
  /** What was copied last to each place, or is now, by a name that stands for all that a disk may take for the same. */
  readonly #copies = new Map<string, Promise<string | undefined>>();
  readonly #downloads: ActiveDownloads;
  readonly #fetcher: ObjectFetcher;

  constructor({ folder, bucket, rows }: ReviewedSync, downloads: ActiveDownloads, fetcher: ObjectFetcher) {
    this.#root = folder.path;
    this.#bucket = bucket.bucket;
    this.#nameOf = targetNames(rows.values());
    for (const { relativePath, source } of rows.values())
      if (source) for (const path of foldersOf(relativePath)) this.#folders.add(path);
    this.#downloads = downloads;
    this.#fetcher = fetcher;
  }

  async copy(row: SyncRow, copy: SyncCopy): Promise<void> {
    const { relativePath, target } = row;
    if (!target) this.#assertPossible(relativePath);
    const path = resolveSyncLocalPath(this.#root, this.#nameOf(row));
    const name = foldPath(path);
    const former = this.#copies.get(name);
    const copying = this.#copyAfter(former, path, row, copy);
    this.#copies.set(
      name,
      copying.then(
        () => relativePath,
        () => former,
      ),
    );
    await copying;
  }

  /** Files whose names differ only in case come one after another: whether the disk can hold both shows when the first is there. */
  async #copyAfter(
    former: Promise<string | undefined> | undefined,
    path: string,
    row: SyncRow,
    copy: SyncCopy,
  ): Promise<void> {
    const other = await former;
    if (other !== undefined && !row.target && (await isThere(path)))
      throw new Error(`This disk takes its name for that of ${other}, and cannot hold both`);
    const place = await placeOf(path);
    if (!this.#downloads.takeDestination(place)) throw new Error(destinationTaken);
    try {
      await this.#replace(path, row, copy);
    } finally {
      this.#downloads.leaveDestination(place);
    }
  }

  async remove(item: SyncItem): Promise<void> {
    const { path } = await assertLocalUnchanged(this.#root, item);
    assertStillReviewed(path, item);
    unlinkSync(path);
  }

  async close(): Promise<void> {
    await this.#fetcher.close();
  }

  /** Fails for a new file that the disk cannot hold. */
  #assertPossible(path: string): void {
    for (const name of path.split('/')) {
      const problem = nameProblem(name);
      if (problem) throw new Error(problem);
    }
    // Mostly an empty object stands for the folder there, and must not keep away what is in it.
    if (this.#folders.has(path))
      throw new Error('The bucket also has a folder of this name, and no disk can hold both');
  }

  /** The new file grows beside the old one, or beside what must make way for it, and is whole before that goes. */
  async #replace(path: string, row: SyncRow, { signal, makeWay, onProgress }: SyncCopy): Promise<void> {
    const { target } = row;
    const { realName: key, size, eTag, modifiedAt } = row.source!;
    const folder = await findFolderTowards(this.#root, path);
    const before = makeWay ? undefined : await this.#assertReviewed(path, target);
    // Not where another download of the same file would leave its part, which can be of another revision.
    const temporary = join(folder, syncPartPrefix + randomUUID());
    const partial = partialPathFor(temporary);
    try {
      // What only the user may read stays so from the first byte.
      if (before && !(before.mode & 0o077)) await writeFile(partial, '', { mode: 0o600, flag: 'wx' });
      let received = 0;
      const { metadata, verification } = await this.#fetcher.fetch(
        { bucket: this.#bucket, key, size, eTag, finalPath: temporary },
        {
          onBytes(length) {
            received += length;
            onProgress(received);
          },
        },
      );
      signal.throwIfAborted();
      const isRewritten = verification === 'md5' && hasOutdatedNotes({ ETag: eTag, Metadata: metadata });
      const noted = isRewritten ? undefined : contentMtimeFromMetadata(metadata);
      await setContentTime(temporary, noted ?? modifiedAt);
      // A power cut must not find the old file gone and the new one still on its way.
      if (before) await bringOntoDisk(temporary);
      await makeWay?.();
      await makeFoldersTowards(this.#root, path);
      const replaced = await this.#assertReviewed(path, target);
      if (replaced) await chmod(temporary, replaced.mode);
      await renamePatiently(temporary, path, () => assertStillReviewed(path, target));
    } catch (error) {
      await Promise.all([temporary, partial].map(removeFile));
      throw error;
    }
  }

  async #assertReviewed(path: string, target: SyncItem | undefined): Promise<Stats | undefined> {
    if (target) return (await assertLocalUnchanged(this.#root, target)).stats;
    await assertLocalAbsent(path);
    return undefined;
  }
}

/** Gives a copy the time of its object: otherwise the next comparison would take it for newer. */
async function setContentTime(path: string, contentTime = ''): Promise<void> {
  const time = new Date(contentTime);
  if (!Number.isNaN(time.getTime())) await utimes(path, time, time);
}

async function bringOntoDisk(path: string): Promise<void> {
  await using file = await open(path, 'r+');
  await file.datasync();
}
