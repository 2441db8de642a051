import { lstatSync, unlinkSync } from 'node:fs';
import { rmdir } from 'node:fs/promises';
import { dirname, posix } from 'node:path';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { flushFolder } from '@corvane/shell/storage/replaceFile.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import type { hashFileMD5 } from '../plan/hashFileMD5.ts';
import { looksUnchanged } from '../scan/hashEntries.ts';
import type { FollowedLink, LocalPlace } from './localPlaces.ts';
import type { PullScope } from './pullScope.ts';
import { LocalChangeError } from './receiveFile.ts';

/**
 * Deletes a file of the folder that is gone elsewhere. Of one to which a link leads, only the link goes. Fails with a
 * `LocalChangeError` when it is not as it was read any more. When the call returns, the deletion lasts: after a power cut, a file
 * that came back and that nothing is known of would be sent again.
 */
export async function removeLocalFile(
  scope: PullScope,
  relPath: string,
  { path: target, link }: Extract<LocalPlace, { kind: 'file' }>,
  content: Awaited<ReturnType<typeof hashFileMD5>>,
): Promise<void> {
  if (link && link.relPath !== relPath) throw behindLink(link);
  const path = link?.path ?? target;
  await scope.root.assertSame();
  if (!(await scope.places.isDirect(dirname(path)))) throw new Error('Its folder leads elsewhere by now');
  // From here to the deletion nobody else has a turn in this program, and others hardly.
  const found = lstatSync(path, { throwIfNoEntry: false });
  const isAsRead = link ? found?.isSymbolicLink() : found && looksUnchanged(found, content);
  if (found && !isAsRead) throw new LocalChangeError();
  if (found) unlinkSync(path);
  await flushFolder(await removeEmptied(scope, dirname(path), posix.dirname(relPath)));
}

/** Deletes an empty folder of a profile, but no link to one. */
export async function removeLocalFolder(
  { root }: Pick<PullScope, 'root'>,
  { path, link }: Extract<LocalPlace, { kind: 'folder' }>,
): Promise<void> {
  if (link) throw behindLink(link);
  await root.assertSame();
  await rmdir(path).catch((error) => {
    if (!hasCode(error, 'ENOENT')) throw error;
  });
  await flushFolder(dirname(path));
}

function behindLink({ relPath }: FollowedLink): Error {
  return new Error(
    `“${visibleName(relPath)}” is a link, and nothing is deleted behind a link. Keep the local version, or delete it yourself.`,
  );
}

/**
 * Deletes folders that hold nothing any more and have no object of their own: they would be sent as empty ones, and come back to
 * where they were deleted. Answers the first that stays.
 */
async function removeEmptied(
  { store, profile }: Pick<PullScope, 'store' | 'profile'>,
  folder: string,
  relPath: string,
): Promise<string> {
  if (relPath === '.' || store.hashCaches.getHashEntry(profile.id, `${relPath}/`)) return folder;
  try {
    await rmdir(folder);
  } catch {
    return folder;
  }
  return await removeEmptied({ store, profile }, dirname(folder), posix.dirname(relPath));
}
