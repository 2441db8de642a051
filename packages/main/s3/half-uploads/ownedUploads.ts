import type { HalfUpload } from '../copying/copiesUnderWay.ts';

/** Who knows what the program has sent or copied in part and still needs. Fails when that cannot be told. */
export interface KnowsHalfUploads {
  /** `by` is the name of the work that needs it. */
  listHalfUploads(): Promise<readonly (HalfUpload & { by: string })[]>;
}

/** Where users find an upload of this program: with their synced folders, or else in Transfers. */
type OwnedSource = 'manual' | 'folderSync';

/** The half uploads of one bucket that this program still needs, by their `ownedUploadKey`. */
export type OwnedUploads = ReadonlyMap<string, OwnedSource>;

export function ownedUploadKey({ key, uploadId }: Pick<HalfUpload, 'key' | 'uploadId'>): string {
  return `${key}::${uploadId}`;
}

/** Finds those of a bucket. Fails when anybody cannot tell: what is not known to be free must stay. */
export async function findOwnedUploads(work: KnowsHalfUploads, bucketName: string): Promise<OwnedUploads> {
  const found = new Map<string, OwnedSource>();
  for (const { bucket, by, ...upload } of await work.listHalfUploads()) {
    if (bucket !== bucketName) continue;
    const name = ownedUploadKey(upload);
    if (by === 'folderSync') found.set(name, 'folderSync');
    else if (!found.has(name)) found.set(name, 'manual');
  }
  return found;
}

/**
 * Where an upload is needed; nothing when it is not. As long as the server has not said what it calls one of the key's, each
 * without parts may be it.
 */
export async function findSource(
  owned: OwnedUploads,
  upload: Pick<HalfUpload, 'key' | 'uploadId'>,
  hasParts: () => Promise<boolean>,
): Promise<OwnedSource | undefined> {
  const source = owned.get(ownedUploadKey(upload));
  if (source) return source;
  const unnamed = owned.get(ownedUploadKey({ ...upload, uploadId: '' }));
  return unnamed && !(await hasParts()) ? unnamed : undefined;
}
