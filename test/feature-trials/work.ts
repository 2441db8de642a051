/*
 * Lets a person do a number of drawn actions with the program, with up to four of them under way
 * at once. Each action returns a text for the log, or an empty one where there is nothing to tell.
 * Now and then all of them are awaited and the person signs in elsewhere.
 */
import { hasCode } from '../../packages/main/errors/awsErrors.ts';
import { remove } from './deletions.ts';
import { download, syncPanes, upload, useDesk } from './desks.ts';
import { useDrive } from './drives.ts';
import { edit, open } from './edits.ts';
import { directMove, moveFolder, rename } from './folderMoves.ts';
import { mirror } from './mirrors.ts';
import type { Person } from './person.ts';
import { goBack, restore } from './restores.ts';
import { deploy } from './sites.ts';
import { changeClass } from './storageClass.ts';
import { decide, keepInStep, pull, push } from './syncedFolder.ts';
import { directTransfer, transfer } from './transfers.ts';
import { regret, undo } from './undo.ts';
import { useVault } from './vaults.ts';

type Action = (person: Person) => Promise<string>;

/**
 * The numbers are weights, which each call of `work` multiplies by 0, 1 or 4. So `edit` counts 0,
 * 4 or 16 in one run, and `changeClass` 0, 0.5 or 2.
 */
const actions: readonly (readonly [number, Action])[] = [
  [6, useDesk],
  [4, moveFolder],
  [3, directMove],
  [1, rename],
  [4, transfer],
  [3, directTransfer],
  [4, mirror],
  [2, syncPanes],
  [2, upload],
  [1, download],
  [2, push],
  [2, pull],
  [1, decide],
  [2, open],
  [4, edit],
  [1, remove],
  [0.5, changeClass],
  [1, restore],
  [1, goBack],
  [2, undo],
  [4, regret],
  [4, deploy],
  [1, useVault],
  [2, useDrive],
];

/** How many things a person lets the program do at once. */
const most = 4;

/** Does so many things, each without waiting for the ones before. */
export async function work(person: Person, times: number): Promise<void> {
  person.log(await keepInStep(person));
  const running = new Set<Promise<void>>();
  // Some things are done again and again, and others not at all.
  const habits = actions.map(
    ([weight, action]) => [weight * person.lots.pick([0, 1, 1, 4]), action] as const,
  );
  for (let count = 0; count < times; count++) {
    if (person.lots.isDrawn(0.03)) {
      // What was asked for here must not happen there.
      await Promise.all(running);
      await person.signIn(person.lots.pick(['here', 'here', 'there']));
    }
    const action = person.lots.weigh(habits);
    // `run` is the promise after `finally`, so it has left `running` by the time a wait for it
    // ends. The race below therefore always frees a place.
    const run = action(person)
      .then((done) => void (done && person.log(done)))
      .catch((error) => {
        // A full disk is an expected end of an action; other errors stay rejections.
        if (!hasCode(error, 'ENOSPC')) throw error;
        person.log('cannot save anything: the disk is full');
      })
      .finally(() => running.delete(run));
    running.add(run);
    await person.pause(80);
    if (running.size >= most) await Promise.race(running);
  }
  await Promise.all(running);
}
