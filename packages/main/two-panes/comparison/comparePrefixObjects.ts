import type { ComparedObject, PrefixRow } from '@corvane/bridge/two-panes/comparePrefixes.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { pairByName } from './pairByName.ts';

/** Pairs the objects of two places by their keys below the prefixes. */
export function comparePrefixObjects(
  leftObjects: readonly ComparedObject[],
  rightObjects: readonly ComparedObject[],
  leftPrefix: string,
  rightPrefix: string,
): PrefixRow[] {
  const byKey = (objects: readonly ComparedObject[], prefix: string) =>
    new Map(objects.map((object) => [object.key.slice(prefix.length), object]));
  return pairByName(byKey(leftObjects, leftPrefix), byKey(rightObjects, rightPrefix)).map(
    ({ name, left, right }) => ({ relativeKey: name, ...compareObjects(left, right), left, right }),
  );
}

/** An equal ETag is no proof of equal content: encryption and uploads in parts make it something else than a checksum. */
function compareObjects(
  left: ComparedObject | undefined,
  right: ComparedObject | undefined,
): Pick<PrefixRow, 'status' | 'checksum'> {
  if (!left) return { status: 'right-only', checksum: 'unavailable' };
  if (!right) return { status: 'left-only', checksum: 'unavailable' };
  // Some servers list an empty one.
  const haveETags = !isSameETag(left.eTag, '') && !isSameETag(right.eTag, '');
  if (
    haveETags &&
    left.size === right.size &&
    isSameETag(left.eTag?.toLowerCase(), right.eTag?.toLowerCase())
  )
    return { status: 'match', checksum: 'metadata-only' };
  const checksum = haveETags ? 'different' : 'unavailable';
  const later = Date.parse(left.lastModified ?? '') - Date.parse(right.lastModified ?? '');
  if (!later) return { status: 'different', checksum };
  return { status: later > 0 ? 'left-newer' : 'right-newer', checksum };
}
