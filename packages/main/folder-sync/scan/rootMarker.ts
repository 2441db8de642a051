import { lstatSync, readFileSync, type Stats, statfsSync } from 'node:fs';
import { appendFile, type FileHandle, lstat, open, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { SYNC_ROOT_MARKER } from '../../disk/ownFiles.ts';

/** In milliseconds: the steps in which some drives count time. */
export const timeStep = 2000;
/** In milliseconds. */
const day = 24 * 3_600_000;

export const markerText =
  'This folder is synced by Mirelo. This file lets the app tell the real folder apart from an empty, unmounted mount point. It is never uploaded.\n';

export function findMarker(root: string): Promise<Stats | undefined> {
  return lstat(join(root, SYNC_ROOT_MARKER)).catch(() => undefined);
}

/** FAT and exFAT, as Linux numbers them: its own drivers know change times only until they need the memory. */
const forgetful = [0x4d44, 0x2011bab0];

/**
 * Whether a folder's drive notes when files were changed, also of those that get their old time back. The marker tells, as it has
 * got an earlier time itself; where the profile has written none, the drive counts as one that does.
 */
export function knowsChangeTimes(root: string, profileId: string): boolean {
  const path = join(root, SYNC_ROOT_MARKER);
  try {
    if (forgetful.includes(statfsSync(root).type)) return false;
    const marker = lstatSync(path);
    if (!marker.isFile() || !hidesChanges(marker)) return true;
    // A marker of an earlier version may have such a time by chance.
    return markIn(readFileSync(path), profileId).mark === '';
  } catch {
    return true;
  }
}

/** Whether the earlier time that a marker was given has become its change time, too. A copy or a power cut may have undone that. */
export function hidesChanges({ mtimeMs, ctimeMs }: Stats): boolean {
  return mtimeMs % timeStep === 0 && ctimeMs <= mtimeMs;
}

/** What the marker in a folder says to a profile: empty when that has not written to it, nothing when it cannot be read. */
export async function readMark(root: string, profileId: string): Promise<string | undefined> {
  if (!(await findMarker(root))?.isFile()) return undefined;
  const content = await readFile(join(root, SYNC_ROOT_MARKER)).catch(() => undefined);
  return content && markIn(content, profileId).mark;
}

/**
 * A folder's marker, open to be changed. Below its text it has a line for each profile that syncs the folder, perhaps from another
 * computer: only the own one is written to.
 */
export class RootMarker implements AsyncDisposable {
  readonly #path: string;
  readonly #file: FileHandle;
  readonly #profileId: string;
  readonly #content: Buffer;
  readonly #writtenAt: number;

  private constructor(path: string, file: FileHandle, profileId: string, content: Buffer, writtenAt: number) {
    this.#path = path;
    this.#file = file;
    this.#profileId = profileId;
    this.#content = content;
    this.#writtenAt = writtenAt;
  }

  /** Answers nothing where there is none, or it cannot be written to. */
  static async open(root: string, profileId: string): Promise<RootMarker | undefined> {
    const found = await findMarker(root);
    if (!found?.isFile()) return undefined;
    const path = join(root, SYNC_ROOT_MARKER);
    try {
      const content = await readFile(path);
      // Opened with "rs+", a file on a network share changes by no more than what is written.
      return new RootMarker(path, await open(path, 'rs+'), profileId, content, found.mtimeMs);
    } catch {
      return undefined;
    }
  }

  get mark(): string {
    return markIn(this.#content, this.#profileId).mark;
  }

  /** Returns once the mark lasts. All have the same length, so that a new one takes the former's place in a single step. */
  async write(mark: string): Promise<void> {
    const { mark: former, start } = markIn(this.#content, this.#profileId);
    if (former.length === mark.length) await this.#file.write(mark, start);
    else await this.#append(`${this.#profileId}: ${mark}\n`);
    const time = nextTime(this.#writtenAt) / 1000;
    // Only who has made the marker may set its time.
    await this.#file.utimes(time, time).catch(() => {});
    await this.#file.datasync();
  }

  async #append(line: string): Promise<void> {
    const content = this.#content;
    const before = content.length === 0 ? markerText : content.toString().endsWith('\n') ? '' : '\n';
    // The line goes to the end as it is then: another computer may do the same.
    await appendFile(this.#path, before + line);
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.#file.close();
  }
}

function markIn(content: Buffer, profileId: string): { mark: string; start: number } {
  const name = `\n${profileId}: `;
  const line = content.lastIndexOf(name);
  const start = line + Buffer.byteLength(name);
  const mark = line < 0 ? '' : content.toString('latin1', start).split('\n', 1)[0]!;
  return { mark, start };
}

/**
 * When a marker counts as written: in the past, so that it shows whether the drive also knows when files were changed, and never
 * twice the same, as many tools that bring back a backup leave files alone that have the same size and time.
 */
function nextTime(former: number): number {
  const now = Date.now();
  const usual = now - 30 * day;
  const next = Math.max(usual, former + timeStep);
  return Math.floor((next < now - day ? next : usual) / timeStep) * timeStep;
}
