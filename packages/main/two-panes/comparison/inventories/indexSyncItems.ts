import type { SyncItem } from '@corvane/bridge/two-panes/localSync.ts';
import { codedError } from '../../../errors/codedError.ts';

/** The items of one side by the paths under which both sides are compared. */
export type SyncInventory = ReadonlyMap<string, SyncItem>;

/** Fails where two items would be one file on the other side: they would overwrite each other there. */
export function indexSyncItems(
  side: 'Source' | 'Target',
  items: readonly SyncItem[],
  ignoresCase: boolean,
): SyncInventory {
  const inventory = new Map<string, SyncItem>();
  for (const item of items) {
    const { relativePath, realName } = item;
    const path = ignoresCase ? relativePath.toLowerCase() : relativePath;
    const before = inventory.get(path);
    // Some servers list an object twice.
    if (before && before.realName !== realName) {
      const isSpeltSo = before.relativePath === relativePath;
      const other = isSpeltSo ? '' : `, which the local folder takes for ${before.relativePath}`;
      throw codedError(
        'DuplicatePath',
        `${side} contains duplicate normalized path: ${relativePath}${other}`,
      );
    }
    inventory.set(path, item);
  }
  return inventory;
}
