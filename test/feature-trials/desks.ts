/*
 * Changes the person's local files, and moves texts between them and the bucket through the
 * program. Direct changes look at a path, give up the text there, look again and only then touch
 * the file. Synchronization gives up the targets of a comparison before it is carried out. Uploads
 * and downloads leave that to the dialogs that the person answers. An empty answer means that
 * nothing was done.
 */
import { copyFileSync, existsSync, mkdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { bareETag } from '../../packages/main/s3/eTags.ts';
import { contentOf, idAt } from '../sync-trials/contents.ts';
import { describe, names, type Person } from './person.ts';

/** Writes a file anew, or deletes one. */
export async function useDesk(person: Person): Promise<string> {
  const { lots } = person;
  const path = join(lots.pick(person.desks), lots.pick(names));
  return await change(person, path, lots.isDrawn(0.2) ? 'deletes' : 'writes');
}

/** Saves a new text in one step, or deletes the one that is there. Does nothing when somebody else has changed it meanwhile. */
export async function change(person: Person, path: string, how: 'writes' | 'deletes'): Promise<string> {
  const seen = textAt(path);
  // With nothing to delete, `leave` is not called, so the ledger gets no entry.
  if ((!seen && how === 'deletes') || !(await leave(person, path, seen))) return '';
  if (how === 'deletes') {
    rmSync(path);
    return `deletes ${seen} at ${path}`;
  }
  const { home, ledger, lots } = person;
  const id = `mine-${lots.draw()}`;
  // The text is written in full outside the desks and then renamed into place, so that a program
  // watching them does not meet half a file.
  const draft = join(home, `draft-${id}`);
  writeFileSync(draft, contentOf(id, 1 + Math.floor(lots.next() * 3)));
  place(draft, path);
  ledger.wrote(id, path);
  return `writes ${id} over ${seen} at ${path}`;
}

/** Copies an earlier file over another one, unless somebody else has changed that meanwhile. */
export async function bring(person: Person, kept: string, path: string): Promise<string> {
  const seen = textAt(path);
  // A copy of the same text would replace nothing, yet the ledger would have given that text up.
  if (seen === idAt(kept) || !(await leave(person, path, seen))) return '';
  const draft = join(person.home, `draft-${person.newId()}`);
  copyFileSync(kept, draft);
  place(draft, path);
  // The path is read after the renaming, so this names the text that was brought. It is not noted
  // with `wrote`, as it is an earlier text and not a new one.
  return `brings ${idAt(path)} over ${seen} to ${path}`;
}

/** Gives up what is at a path, and tells whether that is still there. */
async function leave({ ledger }: Person, path: string, seen: string | undefined): Promise<boolean> {
  const given = await ledger.giveUp(({ id, at }) => at === path && id === seen);
  // Giving up waits for a look at all places, and the file may change during it. Afterwards
  // `change` and `bring` use only synchronous calls, which keeps the gap before their own change
  // short.
  if (textAt(path) === seen) return true;
  given.keep();
  return false;
}

function place(draft: string, path: string): void {
  // Names such as `dir/a.txt` need a folder that may not exist yet.
  mkdirSync(dirname(path), { recursive: true });
  renameSync(draft, path);
}

const textAt = (path: string) => (existsSync(path) ? idAt(path) : undefined);

/** Compares a local folder with a place in the bucket, and does what was reviewed. */
export async function syncPanes(person: Person): Promise<string> {
  const { api, ledger, lots } = person;
  const [localPath, prefix] = [lots.pick(person.desks), person.pickFolder()];
  const localIsSource = lots.isDrawn(0.5);
  const mode = lots.pick(['update', 'mirror'] as const);
  const route = `${mode} of ${[localPath, person.at(prefix)].toSorted(() => (localIsSource ? 0 : -1)).join(' to ')}`;
  const compared = await api.tier4CompareLocalS3({ localPath, bucket: 'photos', prefix, localIsSource });
  if (!compared.success) return `cannot do an ${route}: ${describe(compared)}`;
  // Paths that the chosen mode does something with. Skipped ones become an empty list, which
  // `flatMap` drops.
  const changed = new Set(
    compared[mode].actions.flatMap(({ type, relativePath }) => (type === 'skip' ? [] : relativePath)),
  );
  // A row without a target replaces nothing, so there is nothing to give up. The others must still
  // be as compared: objects by ETag, local files by their time of change.
  const targets = compared.rows.flatMap(({ relativePath, target }) =>
    target && changed.has(relativePath) ? target : [],
  );
  // What has changed since the comparison, nobody has seen.
  const given = await ledger.giveUp(({ at, eTag }) =>
    targets.some(({ realName, modifiedAt, eTag: seen }) =>
      localIsSource
        ? at === person.at(realName) && bareETag(seen) === eTag
        : at === join(localPath, realName) && statSync(at).mtime.toISOString() === modifiedAt,
    ),
  );
  person.log(`begins an ${route}, without ${given}`);
  // Runs the plan that was compared, by its id, and not a new comparison.
  const reply = await api.tier4ExecuteLocalS3Sync({ planId: compared.planId, mode, confirm: true });
  return `has done an ${route}: ${describe(reply)} ${JSON.stringify('failures' in reply ? reply.failures : '')}`;
}

/**
 * Gives up nothing itself: when the program asks about names that are taken, `Person` gives those
 * up on choosing to replace them.
 */
export async function upload(person: Person): Promise<string> {
  const { api, lots } = person;
  const desk = lots.pick(person.desks);
  const items = names.filter((name) => existsSync(join(desk, name)) && lots.isDrawn(0.5));
  if (items.length === 0) return '';
  const s3BasePrefix = person.pickFolder();
  const reply = await api.startFileUploads({
    ...{ bucketName: 'photos', s3BasePrefix },
    items: items.map((name) => ({ path: join(desk, name), name })),
  });
  return `uploads ${items} of ${desk} to ${person.at(s3BasePrefix)}: ${describe(reply)}`;
}

/**
 * The save dialog picks the local path, and gives up what is there before the program gets it.
 */
export async function download(person: Person): Promise<string> {
  const { api } = person;
  // When nothing is found this is `one/a.txt`, so the download may well fail.
  const key = await person.pickKey();
  const reply = await api.downloadObject({ bucketName: 'photos', key });
  return `downloads ${person.at(key)}: ${describe(reply)} ${reply.success ? basename(reply.filePath) : ''}`;
}
