/*
 * Takes back changes that the program lists as undoable: either one of the latest five, or one
 * that the person has just made for this purpose. Both ways read the list through the person's api
 * and end in the same step, which writes to the ledger before and after it asks the program for
 * the undo.
 */
import { join } from 'node:path';
import type { RecentChange } from '@corvane/bridge/workbench/undo.ts';
import { storesIn } from '../../packages/main/testing/testStores.ts';
import type { RecentWrite } from '../../packages/main/workbench/undo/recentWrites.ts';
import { deleteSome } from './deletions.ts';
import { upload } from './desks.ts';
import { rename } from './folderMoves.ts';
import { lies } from './ledger.ts';
import { describe, type Person } from './person.ts';

/** Takes one of the last changes back. */
export async function undo(person: Person): Promise<string> {
  const changes = await listChanges(person);
  return changes.length > 0 ? (await takeBack(person, person.lots.pick(changes.slice(0, 5)))).done : '';
}

/** Deletes something by mistake, or changes something else, and takes that back a moment later. */
export async function regret(person: Person): Promise<string> {
  const { lots } = person;
  // The ids from before tell the change made here from older ones in the list.
  const before = new Set((await listChanges(person)).map(({ id }) => id));
  const deleted = lots.isDrawn(0.5) ? await deleteSome(person) : undefined;
  person.log(deleted?.done ?? (await lots.pick([upload, rename])(person)));
  await person.pause(300);
  // Several things are done at once.
  const change = (await listChanges(person)).find(
    ({ id, operation, keys }) =>
      !before.has(id) &&
      operation.startsWith('delete') === !!deleted &&
      (!deleted || keys.every((key) => lies(person.at(key), deleted.place))),
  );
  // A failed listing counts as empty, so there may be nothing to take back. The empty text is then
  // not logged by `work`.
  if (!change) return '';
  const { isWhole, done } = await takeBack(person, change);
  if (isWhole) deleted?.given.keep();
  return done;
}

async function listChanges({ api }: Person): Promise<RecentChange[]> {
  const listed = await api.zavuUndoList();
  return listed.success ? listed.changes : [];
}

/** Takes a change back, now and then twice at once. */
async function takeBack(
  person: Person,
  { id, operation, keys }: RecentChange,
): Promise<{ isWhole: boolean; done: string }> {
  const { api, home, ledger, lots, places } = person;
  const by = person.newId();
  let hidden = 'nothing';
  if (operation === 'renameObject') {
    // With a single key `other` is `one` again, so the link joins the place to itself.
    const [one = '', other = one] = keys.map((key) => person.at(key));
    ledger.add({ links: [one, other], by });
  } else {
    const records = storesIn(join(home, 'data')).records<RecentWrite>('recent-writes');
    const writes = records.list().filter(({ change }) => change === id);
    // A write is known by its `versionId` and, where it has one, by `madeAs` too. Versions seen
    // under either id are hidden before the undo is asked for.
    const made = new Set(writes.flatMap(({ versionId, madeAs = versionId }) => [versionId, madeAs]));
    const texts = (await places.seeVersions()).filter(({ versionId }) => made.has(versionId));
    hidden = `${await ledger.hide(texts)}`;
  }
  const times = lots.isDrawn(0.3) ? 2 : 1;
  const replies = await Promise.all(Array.from({ length: times }, () => api.zavuUndoApply({ id })));
  ledger.add({ parts: by });
  // A reply without `failed` counts as one failure, its error. If one of two replies has an empty
  // `failed` and the other an error, this gives `[[], [error]]`, and the undo is whole, since one
  // complete reply is enough.
  const failures = replies.map((reply) => ('failed' in reply ? reply.failed : [reply.error]));
  const outcomes = replies.map((reply, index) => `${describe(reply)} ${JSON.stringify(failures[index])}`);
  return {
    isWhole: failures.some((failed) => failed.length === 0),
    done: `takes back ${operation} of ${keys}, without ${hidden}: ${outcomes.join(' and ')}`,
  };
}
