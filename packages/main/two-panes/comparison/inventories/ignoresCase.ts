import { join } from 'node:path';
import type { SyncItem } from '@corvane/bridge/two-panes/localSync.ts';
import { fileStatus } from '../../local-folders/fileStatus.ts';

/**
 * Whether a folder takes "A" and "a" for the same file, as most disks of Macs and Windows do. One of the files in it tells;
 * where there is none with letters in its name, the system's habit counts.
 */
export async function ignoresCase(
  root: string,
  files: readonly Pick<SyncItem, 'realName'>[],
  platform = process.platform,
): Promise<boolean> {
  const name = files.find(({ realName }) => /[a-z]/i.test(realName))?.realName;
  if (!name) return platform !== 'linux';
  const other = name.replace(/[a-z]/gi, (letter) =>
    letter === letter.toLowerCase() ? letter.toUpperCase() : letter.toLowerCase(),
  );
  // Not every disk has one number for a file under both names.
  if (files.some(({ realName }) => realName === other)) return false;
  const found = await fileStatus(join(root, other)).catch(() => undefined);
  return found?.isFile() === true;
}
