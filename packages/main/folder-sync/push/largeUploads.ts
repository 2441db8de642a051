import { stat } from 'node:fs/promises';
import type { PlannedUpload } from '../plan/planPush.ts';
import { Lanes } from './lanes.ts';
import type { RunFiles } from './runFiles.ts';

/** In bytes: larger files are sent beside all else that a run does. */
const smallFile = 8 * 1024 ** 2;
/** In bytes: even larger ones take hours, and hold up none but their like. */
const mediumFile = 100 * 1024 ** 2;

/** How many files all runs send side by side: with up to four requests for each large one, the window still gets its own. */
export const createSharedLanes = () => ({ small: new Lanes(16), medium: new Lanes(4), large: new Lanes(3) });
export type SharedLanes = ReturnType<typeof createSharedLanes>;

export function isLarge({ size }: PlannedUpload): boolean {
  return size > smallFile;
}

/** The large files that a run sends or is to send, while it looks through the folder again and does the quick work. */
export class LargeUploads {
  /** Fulfilled when all that were added have ended. */
  ended: Promise<unknown> = Promise.resolve();
  readonly #files: RunFiles;
  readonly #send: (upload: PlannedUpload) => Promise<void>;
  readonly #underWay = new Map<string, PlannedUpload>();
  readonly #lanes = { medium: new Lanes(2), large: new Lanes(2) };
  readonly #shared: SharedLanes;
  readonly #signal: AbortSignal;

  /** `send` never fails. */
  constructor(
    files: RunFiles,
    { sharedLanes, signal }: { sharedLanes: SharedLanes; signal: AbortSignal },
    send: (upload: PlannedUpload) => Promise<void>,
  ) {
    this.#files = files;
    this.#shared = sharedLanes;
    this.#signal = signal;
    this.#send = send;
  }

  get isEmpty(): boolean {
    return this.#underWay.size === 0;
  }

  get underWay(): PlannedUpload[] {
    return [...this.#underWay.values()];
  }

  add(upload: PlannedUpload): void {
    const { relPath, size } = upload;
    this.#underWay.set(relPath, upload);
    const send = async () => {
      if (this.#underWay.get(relPath) !== upload) return;
      await this.#send(upload);
      this.#underWay.delete(relPath);
    };
    const kind = size > mediumFile ? 'large' : 'medium';
    const sent = this.#lanes[kind].do(() => this.#shared[kind].do(send, this.#signal));
    this.ended = Promise.all([this.ended, sent]);
  }

  /** Stops the uploads whose files are gone or were written to: they are planned anew. Answers the paths of the others. */
  async stopOutdated(): Promise<ReadonlySet<string>> {
    for (const [relPath, { absolutePath, size, mtimeMs }] of this.#underWay) {
      const file = await stat(absolutePath).catch(() => undefined);
      if (file?.size === size && file.mtimeMs === mtimeMs) continue;
      // What was sent may still be of use: the file was only touched, or its drive is gone for a moment.
      await this.#files.stop(relPath, 'pause');
      this.#underWay.delete(relPath);
    }
    return new Set(this.#underWay.keys());
  }
}
