import type { S3Client } from '@aws-sdk/client-s3';
import type { ObjectWrite } from '../../connections/index.ts';
import { changeEach } from '../../requests/changeEach.ts';
import { listVersionsInRow } from '../../s3/listing/listByMarkers.ts';
import type { VersionEntry } from '../../s3/listing/versionOrder.ts';
import { versioningOf } from '../../s3/versioning.ts';

/** Looks up the versions that writes have made, where the server did not name them; none where the bucket keeps none. */
export async function findVersionsMade(
  client: S3Client,
  writes: readonly ObjectWrite[],
): Promise<(ObjectWrite & { versionId: string })[]> {
  const [first] = writes;
  if (!first || (await versioningOf(client, first.bucketName)) !== 'Enabled') return [];
  const found: (ObjectWrite & { versionId: string })[] = [];
  await changeEach([...writes], { lanes: 8, otherwise: 'Not known' }, async (write) => {
    const [newest] = await listVersionsOf(client, write, 1);
    const { VersionId: versionId, isDeleteMarker } = newest ?? {};
    if (versionId && versionId !== 'null' && isDeleteMarker === write.isDeletion)
      found.push({ ...write, versionId });
  });
  return found;
}

/** The newest versions and deletions of an object, the newest first. */
export async function listVersionsOf(
  client: S3Client,
  { bucketName, key }: Pick<ObjectWrite, 'bucketName' | 'key'>,
  count: number,
): Promise<VersionEntry[]> {
  // Of all keys that begin with this one, it is the first.
  const { entries } = await listVersionsInRow(client, { Bucket: bucketName, Prefix: key, MaxKeys: count });
  return entries.filter(({ Key }) => Key === key);
}
