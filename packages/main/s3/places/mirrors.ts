import { visibleName } from '@corvane/bridge/visibleText.ts';
import { codedError } from '../../errors/codedError.ts';

/** All objects of a bucket whose keys begin with a prefix; a whole key stands for one object. */
export interface Place {
  /** The origin of a compatible server's endpoint, or "aws". */
  endpoint: string;
  bucketName: string;
  prefix: string;
}

/** A saved relationship that deletes at its destination what its source does not have. */
export interface Mirror {
  name: string;
  source: Place;
  destination: Place;
}

/** Where objects are brought from and to. */
export interface Journey {
  from: Place;
  to: Place;
  /** Whether the originals are deleted. */
  isMove: boolean;
}

/** Who knows the mirrors. */
export interface KnowsMirrors {
  listMirrors(): Mirror[];
}

/** The mirror whose next run would delete what arrives, if there is one. */
export function findMirror(mirrors: readonly Mirror[], { from, to, isMove }: Journey): Mirror | undefined {
  return mirrors.find(({ source, destination }) => {
    if (!isIn(to, destination)) return false;
    // What has been there before is no worse off, and what the source keeps stays.
    if (isMove) return !isIn(from, destination);
    return !isIn(from, source) || restOf(from, source) !== restOf(to, destination);
  });
}

/** The same for a whole folder, of which only a part may arrive where a mirror deletes. */
export async function findMirrorOfPart(
  mirrors: readonly Mirror[],
  journey: Journey,
  /** Whether there are objects to bring whose keys begin so. */
  hasObjects: (prefix: string) => Promise<boolean>,
): Promise<Mirror | undefined> {
  const { from, to } = journey;
  for (const mirror of mirrors) {
    const { destination } = mirror;
    const isPart = isIn(destination, to) && !isIn(to, destination);
    const part = { ...from, prefix: from.prefix + (isPart ? restOf(destination, to) : '') };
    const found = findMirror([mirror], { ...journey, from: part, to: isPart ? destination : to });
    if (found && (!isPart || (await hasObjects(part.prefix)))) return found;
  }
  return undefined;
}

/** Fails where something is to be moved to a place in which a mirror would delete it: that would be its last copy. */
export function refuseMirrored(mirrors: KnowsMirrors, journey: Journey): void {
  const mirror = findMirror(mirrors.listMirrors(), journey);
  if (mirror) throw mirrored(mirror);
}

export const mirrored = (mirror: Mirror) => codedError('MirrorDestination', describeLoss(mirror, true));

/** What the user has to know before something is brought there. */
export function describeLoss({ name, source, destination }: Mirror, isMove: boolean): string {
  const [from, to] = [source, destination].map(({ bucketName, prefix }) =>
    visibleName(`s3://${bucketName}/${prefix}`),
  );
  const mirror = `The mirror “${visibleName(name)}” deletes in ${to} what is not in ${from}`;
  return isMove
    ? `${mirror}: its next run would delete what is moved there, and the originals are gone by then. Choose another destination, or copy instead of moving.`
    : `${mirror}: its next run deletes these copies again.`;
}

/** What the user has to know who has brought back an object: a mirror makes its place like the source again. */
export function describeUndoing(mirrors: readonly Mirror[], place: Place): string | undefined {
  const mirror = mirrors.find(({ destination }) => isIn(place, destination));
  return (
    mirror &&
    `The next run of the mirror “${visibleName(mirror.name)}” undoes this, unless its source has the same.`
  );
}

function isIn(inner: Place, outer: Place): boolean {
  const isSameBucket = inner.endpoint === outer.endpoint && inner.bucketName === outer.bucketName;
  return isSameBucket && inner.prefix.startsWith(outer.prefix);
}

function restOf({ prefix }: Place, outer: Place): string {
  return prefix.slice(outer.prefix.length);
}
