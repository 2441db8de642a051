/*
 * Opens objects for editing in place, and later saves, resolves, resumes or stops one of the
 * sessions. A session ties a local file to an object, so the ledger learns the path of the file
 * and links both. Whatever a choice would destroy is given up before the program is told of it.
 */
import { existsSync } from 'node:fs';
import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import { EDIT_CONFLICT_CHOICES } from '@corvane/bridge/edit-in-place/requests.ts';
import { idAt } from '../sync-trials/contents.ts';
import { change } from './desks.ts';
import { describe, type Person } from './person.ts';

/** Opens an object in an editor. */
export async function open(person: Person): Promise<string> {
  const { api, ledger } = person;
  const key = await person.pickKey();
  const reply = await api.editInPlaceStart({ bucket: 'photos', key });
  if (!reply.success) return `cannot edit ${person.at(key)}: ${describe(reply)}`;
  const { localPath } = reply.session;
  // From now on the ledger looks for texts at this path, too, but does not count it as another
  // place where a text is still safe to find.
  ledger.add({ names: localPath });
  link(person, reply.session);
  return `edits ${person.at(key)} at ${localPath}`;
}

/** What is given up in the editor is so in the object, and the other way round. Saves follow it, or go to a copy. */
function link(person: Person, { id, key, localPath }: EditSession): void {
  // Each link needs a `by` of its own, as a later one with the same `by` replaces it. For that
  // reason linking a session again in `edit` does no harm.
  for (const name of ['here', 'there'] as const)
    person.ledger.add({ links: [localPath, person.at(key, name)], by: `${id} ${name}` });
}

/** Saves a text in an editor, or does what an edit session waits for. */
export async function edit(person: Person): Promise<string> {
  const { api, ledger, lots } = person;
  const { sessions } = await api.editInPlaceList();
  if (sessions.length === 0) return '';
  const session = lots.pick(sessions);
  const { id: sessionId, key, localPath, status, conflict } = session;
  // Without a local file this is undefined, and `giveUpOwn` finds nothing to give up.
  const own = existsSync(localPath) ? idAt(localPath) : undefined;
  link(person, session);
  const giveUpOwn = () => ledger.giveUp(({ id, at }) => id === own && at === localPath);
  if (status === 'conflict') {
    const choice = lots.pick(EDIT_CONFLICT_CHOICES);
    // Just these two choices give something up beforehand: one the local text, the other the
    // remote version that the conflict names.
    if (choice === 'keep-theirs') await giveUpOwn();
    if (choice === 'overwrite')
      await ledger.giveUp(({ at, eTag }) => at === person.at(key) && eTag === conflict?.remoteEtag);
    const reply = await api.editInPlaceResolveConflict({ sessionId, choice });
    return `${choice} for ${own} of ${key}: ${describe(reply)}`;
  }
  if (status === 'paused' || status === 'error')
    return `resumes the edit of ${key}: ${describe(await api.editInPlaceResume({ sessionId }))}`;
  if (lots.isDrawn(0.3)) {
    const mode = lots.pick([undefined, 'upload-first', 'discard'] as const);
    const by = `deletion of ${localPath}`;
    // Also what is saved there until then.
    if (mode === 'discard') ledger.add({ dooms: [localPath], by });
    // The entry before covers later saves, and this one what is there already.
    if (mode === 'discard') await ledger.giveUp(({ at }) => at === localPath);
    const reply = await api.editInPlaceStop({ sessionId, mode });
    // Ends the doom whatever the reply is. In the other modes there is none, and the entry has no
    // effect.
    ledger.add({ spares: by });
    if (reply.success && reply.leftoverPath) ledger.add({ names: reply.leftoverPath });
    return `stops the edit of ${key} with ${own}, ${mode}: ${describe(reply)}`;
  }
  // `change` reads the file again, and writes nothing if its text is replaced while the old one is
  // given up.
  return own ? await change(person, localPath, 'writes') : '';
}
