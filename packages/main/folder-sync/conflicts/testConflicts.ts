import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ReplyOf } from '@corvane/bridge/declare.ts';
import type {
  ConflictChoice,
  conflictRequests,
  SeenConflict,
} from '@corvane/bridge/folder-sync/conflicts.ts';
import type { testBucket } from '../../testing/testBucket.ts';
import type { TestFolderSync } from '../testFolderSync.ts';

/** For tests: lets files be edited here and elsewhere since they were last in step. */
export async function makeConflicts(
  sync: TestFolderSync,
  { put }: Pick<ReturnType<typeof testBucket>, 'put'>,
  names = ['a'],
): Promise<void> {
  sync.write(Object.fromEntries(names.map((name) => [name, 'old'])));
  await sync.sync();
  for (const name of names) await put(`copy/${name}`, `theirs, ${name}`);
  sync.write(Object.fromEntries(names.map((name) => [name, `ours, ${name}`])));
  await sync.sync();
}

/** The files at the top of a folder, with their content. */
export function filesOf({ folder }: Pick<TestFolderSync, 'folder'>): Record<string, string> {
  const names = readdirSync(folder).filter((name) => name !== '.mirelo-sync');
  return Object.fromEntries(names.map((name) => [name, readFileSync(join(folder, name), 'utf8')]));
}

/** What the window shows of a file's conflict, or what it may have shown of one that is over. */
export function seenConflictOf({ store }: TestFolderSync, relPath = 'a'): SeenConflict {
  const over: SeenConflict = { kind: 'multi-device', localMd5: '', remoteEtag: null };
  return store.conflicts.getConflict('photos', relPath) ?? over;
}

/** Decides as the window does, about what it shows now unless that was something else. */
export async function resolve(
  sync: TestFolderSync,
  choice: ConflictChoice,
  relPath = 'a',
  seen = seenConflictOf(sync, relPath),
) {
  const reply = await sync.api.folderSyncResolveConflict('photos', relPath, choice, seen);
  return reply as ReplyOf<typeof conflictRequests.folderSyncResolveConflict>;
}

export async function resolveTogether(
  sync: TestFolderSync,
  choice: ConflictChoice,
  relPaths: string[],
  seen = relPaths.map((relPath) => seenConflictOf(sync, relPath)),
) {
  return await sync.api.folderSyncResolveConflictsBulk('photos', relPaths, choice, seen);
}
