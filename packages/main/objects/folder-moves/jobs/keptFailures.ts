import { existsSync, rmSync } from 'node:fs';
import { open } from 'node:fs/promises';
import type { PrefixMoveFailure } from '@corvane/bridge/objects/folderMoveJob.ts';
import { readLines } from '../../../readLines.ts';
import { RUN_PAGE_SIZE } from '../limits.ts';
import type { MoveStep } from '../object/moveStep.ts';

/** A failure with the object's last step, from which the next try goes on. */
export interface KeptFailure extends PrefixMoveFailure {
  step?: MoveStep | undefined;
}

/** The failures of a move, a line each. Their places in the file, in bytes, tell the journal which of them still count. */
export class KeptFailures {
  readonly #path: string;

  constructor(path: string) {
    this.#path = path;
  }

  exist(): boolean {
    return existsSync(this.#path);
  }

  /** Adds failures behind a place, and answers where they end. */
  async add(failed: readonly KeptFailure[], place: number): Promise<number> {
    const lines = Buffer.from(failed.map((failure) => `${JSON.stringify(failure)}\n`).join(''));
    await using file = await open(this.#path, 'a', 0o600);
    // A run that was killed may have come so far, but not to its checkpoint.
    await file.truncate(place);
    await file.appendFile(lines);
    await file.datasync();
    return place + lines.length;
  }

  /** Those between two places, a few at a time, and where these end. */
  async *read(start: number, end: number): AsyncGenerator<{ failures: KeptFailure[]; place: number }> {
    let place = start;
    let failures: KeptFailure[] = [];
    for await (const line of readLines(this.#path, { start, end })) {
      place += Buffer.byteLength(line) + 1;
      failures.push(JSON.parse(line));
      if (failures.length < RUN_PAGE_SIZE) continue;
      yield { failures, place };
      failures = [];
    }
    if (failures.length > 0) yield { failures, place };
  }

  remove(): void {
    rmSync(this.#path, { force: true });
  }
}
