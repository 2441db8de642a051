import type { SyncRow } from '@corvane/bridge/two-panes/localSync.ts';
import { foldersOf } from '../../relativePath.ts';

/**
 * What each row's item is called in the target, below its `prefix`. What is new there joins the folder that there is, also one
 * whose accents are written in another way: otherwise there would soon be two that look the same.
 */
export function targetNames(rows: Iterable<SyncRow>, prefix = ''): (row: SyncRow) => string {
  /** By their normalised paths, those with other names. */
  const folders = new Map<string, string>();
  for (const { target } of rows) {
    if (!target || target.realName === prefix + target.relativePath) continue;
    let { realName: folder, relativePath: path } = target;
    while (path.includes('/')) {
      folder = folder.replace(/[\\/][^\\/]*$/, '');
      path = path.slice(0, path.lastIndexOf('/'));
      folders.set(path, folder);
    }
  }
  return ({ relativePath, target }) => {
    if (target) return target.realName;
    const known = foldersOf(relativePath).findLast((folder) => folders.has(folder));
    return known ? folders.get(known) + relativePath.slice(known.length) : prefix + relativePath;
  };
}
