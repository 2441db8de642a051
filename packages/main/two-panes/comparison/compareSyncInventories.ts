/*
 * Pairs two inventories by path and judges each pair by the strongest evidence there is. SHA-256
 * on both sides settles it alone; next come an equal MD5 with an equal size, and then the times.
 * The items only carry what was found out earlier, as nothing is read here.
 */
import type { SyncItem, SyncRow } from '@corvane/bridge/two-panes/localSync.ts';
import { plainMd5FromETag } from '../../s3/eTags.ts';
import { timeTolerance } from '../local-folders/fileStatus.ts';
import type { SyncInventory } from './inventories/indexSyncItems.ts';
import { pairByName } from './pairByName.ts';

/** Compares both sides path by path. */
export function compareSyncInventories(source: SyncInventory, target: SyncInventory): SyncRow[] {
  return pairByName(source, target).map(({ left, right }) => ({
    relativePath: (left ?? right)!.relativePath,
    ...judge(left, right),
    source: left,
    target: right,
  }));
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
  // Differing MD5s count only if both items have the field itself. An MD5 merely read from an ETag
  // can prove a match, but never a difference.
  const checksum = isOther ? 'different' : 'unavailable';
  // If either time is missing, this is NaN. Neither comparison below then holds, and the pair ends
  // as "different", even with equal sizes.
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
