import { existsSync } from 'node:fs';
import { EDIT_CONFLICT_CHOICES } from '@corvane/bridge/edit-in-place/requests.ts';
import { idAt } from '../sync-trials/contents.ts';
import { change } from './desks.ts';
import { describe, names, type Person } from './person.ts';

/** Opens an object in an editor. */
export async function open(person: Person): Promise<string> {
  const { api, ledger, lots } = person;
  const key = person.pickFolder() + lots.pick(names);
  const reply = await api.editInPlaceStart({ bucket: 'photos', key });
  if (!reply.success) return `cannot edit ${person.at(key)}: ${describe(reply)}`;
  const { localPath, id } = reply.session;
  ledger.add({ names: localPath });
  ledger.add({ links: [localPath, person.at(key)], by: id });
  return `edits ${person.at(key)} at ${localPath}`;
}

/** Saves a text in an editor, or does what an edit session waits for. */
export async function edit(person: Person): Promise<string> {
  const { api, ledger, lots } = person;
  const { sessions } = await api.editInPlaceList();
  if (sessions.length === 0) return '';
  const session = lots.pick(sessions);
  const { id: sessionId, key, localPath, status, conflict } = session;
  const own = existsSync(localPath) ? idAt(localPath) : undefined;
  const giveUpOwn = () => ledger.giveUp(({ id, at }) => id === own && at === localPath);
  if (status === 'conflict') {
    const choice = lots.pick(EDIT_CONFLICT_CHOICES);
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
    if (mode === 'discard') await giveUpOwn();
    const reply = await api.editInPlaceStop({ sessionId, mode });
    if (reply.success && reply.leftoverPath) ledger.add({ names: reply.leftoverPath });
    return `stops the edit of ${key} with ${own}, ${mode}: ${describe(reply)}`;
  }
  return own ? await change(person, localPath, 'writes') : '';
}
