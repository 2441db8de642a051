import { cpSync, existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Ext4Drive } from '../support/ext4Drive.ts';
import type { Lots } from '../sync-trials/lots.ts';
import type { Ledger } from './ledger.ts';

/** Copies the program's data while it does not run. Answers how to put the copy in their place later. */
export function backUp(home: string, ledger: Ledger): () => Promise<void> {
  const [data, copy] = ['data', 'earlier data'].map((name) => join(home, name)) as [string, string];
  if (existsSync(data)) cpSync(data, copy, { recursive: true });
  const then = ledger.length;
  return async () => {
    await ledger.loseFolder(`${data}/`);
    rmSync(data, { recursive: true, force: true });
    if (existsSync(copy)) cpSync(copy, data, { recursive: true });
    // Jobs of that time are there again.
    await ledger.reviveAgreements(then);
  };
}

/** Lets a drive be full for a moment, again and again, while somebody uses the program. */
export class CrowdedDrive {
  readonly #drive: Ext4Drive;
  readonly #lots: Lots;
  #isUsed = false;
  #makeRoom: (() => void) | undefined;

  constructor(drive: Ext4Drive, lots: Lots) {
    this.#drive = drive;
    this.#lots = lots;
  }

  async crowd(isWorking: () => boolean): Promise<void> {
    while (isWorking()) {
      await sleep(this.#lots.next() * 2000);
      if (this.#isUsed) this.#makeRoom = this.#drive.fill();
      await sleep(this.#lots.next() * 1000);
      this.#empty();
    }
  }

  beginUse(): void {
    this.#isUsed = true;
  }

  endUse(): void {
    this.#isUsed = false;
    this.#empty();
  }

  #empty(): void {
    this.#makeRoom?.();
    this.#makeRoom = undefined;
  }
}
