import type { DriveEvent } from '@corvane/bridge/mounted-drive/drives.ts';

/** What became of drives lately, for the window and for one that comes later. */
export class DriveEvents {
  readonly #push: (event: DriveEvent) => void;
  #recent: DriveEvent[] = [];

  constructor(push: (event: DriveEvent) => void) {
    this.#push = push;
  }

  /** The newest first. */
  get recent(): readonly DriveEvent[] {
    return this.#recent;
  }

  record(news: Omit<DriveEvent, 'at'>): void {
    const event = { ...news, at: new Date().toISOString() };
    this.#recent = [event, ...this.#recent].slice(0, 20);
    this.#push(event);
  }
}

/** Fits before what the files do: "3 files are". */
export const countFiles = (count: number, verbs: readonly [one: string, more: string]): string =>
  `${filesOf(count)} ${count === 1 ? verbs[0] : verbs[1]}`;

export const filesOf = (count: number): string => `${count} ${count === 1 ? 'file' : 'files'}`;

export const placeOfDrive = ({ bucket, prefix }: { bucket: string; prefix: string }): string =>
  prefix ? `${bucket}/${prefix}` : bucket;
