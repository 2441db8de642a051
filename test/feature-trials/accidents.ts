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

interface Times {
  isWorking(): boolean;
  /** Whether somebody has signed in to the program. */
  isUsed(): boolean;
}

/** Lets a drive be full for a moment, again and again. */
export async function fillUp(drive: Ext4Drive, lots: Lots, { isWorking, isUsed }: Times): Promise<void> {
  while (isWorking()) {
    await sleep(lots.next() * 2000);
    if (!isUsed()) continue;
    const makeRoom = drive.fill();
    await sleep(lots.next() * 1000);
    makeRoom();
  }
}
