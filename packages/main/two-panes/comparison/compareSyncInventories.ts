import type { SyncItem, SyncRow } from '@corvane/bridge/two-panes/localSync.ts';
import { codedError } from '../../codedError.ts';
import { plainMd5FromETag } from '../../eTags.ts';

/** The items of one side by the paths under which both sides are compared. */
export type SyncInventory = ReadonlyMap<string, SyncItem>;

/** Some file systems keep times by two seconds. */
const timeTolerance = 2000;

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

/** Compares both sides path by path, in the order in which people sort names. */
export function compareSyncInventories(source: SyncInventory, target: SyncInventory): SyncRow[] {
  return [...new Set([...source.keys(), ...target.keys()])]
    .sort(new Intl.Collator().compare)
    .map((path) => compareItems(source.get(path), target.get(path)));
}

function compareItems(source: SyncItem | undefined, target: SyncItem | undefined): SyncRow {
  const { relativePath } = (source ?? target)!;
  return { relativePath, ...judge(source, target), source, target };
}

function judge(
  source: SyncItem | undefined,
  target: SyncItem | undefined,
): Pick<SyncRow, 'status' | 'checksum'> {
  if (!source) return { status: 'target-only', checksum: 'unavailable' };
  if (!target) return { status: 'source-only', checksum: 'unavailable' };
  if (source.checksumSha256 && target.checksumSha256) {
    const isSame = source.checksumSha256 === target.checksumSha256;
    return isSame
      ? { status: 'match', checksum: 'verified' }
      : { status: 'different', checksum: 'different' };
  }
  const isSameSize = source.size === target.size;
  const md5 = md5Of(source);
  if (isSameSize && md5 && md5 === md5Of(target)) return { status: 'match', checksum: 'verified' };
  // An ETag alone can look like an MD5 and be none.
  const isOther = source.md5 && target.md5 && source.md5 !== target.md5;
  const checksum = isOther ? 'different' : 'unavailable';
  const later = timeOf(source) - timeOf(target);
  if (later > timeTolerance) return { status: 'source-newer', checksum };
  if (later < -timeTolerance) return { status: 'target-newer', checksum };
  if (isSameSize && !isOther && !Number.isNaN(later)) return { status: 'match', checksum: 'metadata-only' };
  return { status: 'different', checksum };
}

function md5Of({ md5, eTag }: SyncItem): string | undefined {
  return md5 ?? plainMd5FromETag(eTag);
}

function timeOf({ contentModifiedAt, modifiedAt }: SyncItem): number {
  return Date.parse(contentModifiedAt ?? modifiedAt ?? '');
}
