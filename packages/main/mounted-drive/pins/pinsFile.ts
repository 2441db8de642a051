/*
 * Keeps the list of pins as one JSON file. A change waits for the one before, reads the file anew
 * and replaces it whole, so no edit starts from an outdated list. A missing or unreadable file
 * counts as an empty list.
 */
import { mkdir, readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { OfflinePin } from '@corvane/bridge/mounted-drive/drives.ts';
import { replaceFile } from '@corvane/shell/storage/replaceFile.ts';

/** The list of pins on disk, of all users. */
export class PinsFile {
  readonly #path: string;
  /** Changes come one after another, as each writes the whole list. */
  #lastChange: Promise<unknown> = Promise.resolve();

  constructor(root: string) {
    this.#path = join(root, 'pins.json');
  }

  async read(): Promise<OfflinePin[]> {
    try {
      const pins: unknown = JSON.parse(await readFile(this.#path, 'utf8'));
      return Array.isArray(pins) ? pins : [];
    } catch {
      return [];
    }
  }

  change(edit: (pins: OfflinePin[]) => OfflinePin[]): Promise<void> {
    const change = this.#lastChange.then(async () => {
      const pins = edit(await this.read());
      await mkdir(dirname(this.#path), { recursive: true, mode: 0o700 });
      replaceFile(this.#path, JSON.stringify(pins, null, 2));
    });
    // The queue goes on after a failed change, while the caller still gets the failure.
    this.#lastChange = change.catch(() => {});
    return change;
  }
}
