import type { ObjectHead } from '../../s3/findObject.ts';
import { destinationChanged } from '../object/commit.ts';
import { lookAt } from '../object/lookAt.ts';
import type { ListedVersion, TransferItem } from '../transferItem.ts';
import { hasToken, transferToken } from '../transferMark.ts';
import type { Side, TransferRun } from '../transferRun.ts';
import { listChanges } from './listHistories.ts';

/** The end of a history at the destination, as this job has left it. */
export interface OwnEnd {
  copy: ObjectHead | undefined;
  /** How many delete markers lie on that copy. */
  deletions: number;
}

/**
 * What earlier runs have left of a key; nothing when they have copied none of its versions. Also finds the copy of the `next`
 * one, which may have been written without being noted. Fails when somebody else has written since.
 */
export async function findOwnEnd(
  { job, destination }: TransferRun,
  destinationKey: string,
  { key, prior = [] }: TransferItem,
  next: ListedVersion,
): Promise<OwnEnd | undefined> {
  const copied = prior.filter(({ s }) => s === 'copied');
  const last = copied.findLastIndex(({ z }) => z !== undefined);
  if (last < 0) return undefined;
  const { versionId } = await readEnd(destination, destinationKey);
  const copy = versionId ? await lookAt(destination, destinationKey, versionId) : undefined;
  const isOf = (version: string | undefined) => hasToken(copy, transferToken(job, key, version));
  if (isOf(next.versionId)) return { copy, deletions: 0 };
  if (!isOf(copied[last]?.v)) throw destinationChanged();
  return { copy, deletions: copied.length - last - 1 };
}

/** The newest version of a key, and how many delete markers lie on it. */
export async function readEnd(
  { client, location }: Side,
  key: string,
): Promise<{ versionId?: string; deletions: number }> {
  let deletions = 0;
  // Few versions end with more than one.
  for (let place: Parameters<typeof listChanges>[1] | undefined = { MaxKeys: 5 }; place; ) {
    const page = await listChanges({ client, location: { ...location, prefix: key } }, place);
    for (const { key: listed, versionId, isDeletion } of page.entries) {
      if (listed !== key) return { deletions };
      if (!isDeletion) return { versionId, deletions };
      deletions += 1;
    }
    place = page.next;
  }
  return { deletions };
}
