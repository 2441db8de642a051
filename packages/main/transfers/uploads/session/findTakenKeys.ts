import type { S3Client } from '@aws-sdk/client-s3';
import { inLanes } from '../../../async/inLanes.ts';
import { inPortions } from '../../../async/inPortions.ts';
import { listPage } from '../../../s3/listing/listPage.ts';

/** A page of a listing takes about as long as this many looks for a single object. */
const looksPerPage = 10;

/**
 * Answers which of the keys below a prefix are taken already, with the ETags of their objects. A folder that holds much more than what is to be uploaded
 * is not listed to its end: the keys are looked for one by one then.
 */
export async function findTakenKeys(
  client: S3Client,
  { bucketName, s3BasePrefix }: { bucketName: string; s3BasePrefix: string },
  keys: Iterable<string>,
): Promise<Map<string, string | undefined>> {
  const taken = new Map<string, string | undefined>();
  for (const [folder, wanted] of await byFolder(keys, s3BasePrefix)) {
    const pages = wanted.size > 1 ? Math.ceil(wanted.size / looksPerPage) : 0;
    let next: string | undefined;
    for (let page = 0; page < pages; page++) {
      const {
        Contents = [],
        IsTruncated,
        NextContinuationToken,
      } = await listPage(client, {
        Bucket: bucketName,
        Prefix: folder,
        // What lies directly below the prefix does not concern its folders.
        ...(folder === s3BasePrefix && { Delimiter: '/' }),
        ContinuationToken: next,
      });
      for (const { Key = '', ETag } of Contents) if (wanted.delete(Key)) taken.set(Key, ETag);
      next = NextContinuationToken;
      // Old servers do not tell how to go on.
      if (!next && !IsTruncated) wanted.clear();
      if (!next || wanted.size === 0) break;
    }
    await inLanes(looksPerPage, wanted, async (key) => {
      const { Contents = [] } = await listPage(client, { Bucket: bucketName, Prefix: key, MaxKeys: 1 });
      if (Contents[0]?.Key === key) taken.set(key, Contents[0].ETag);
    });
  }
  return taken;
}

/** The keys by the topmost folder below the prefix that they lie in. */
async function byFolder(keys: Iterable<string>, prefix: string): Promise<Map<string, Set<string>>> {
  const folders = new Map<string, Set<string>>();
  await inPortions(keys, (key) => {
    const slash = key.indexOf('/', prefix.length);
    const folder = key.slice(0, slash < 0 ? prefix.length : slash + 1);
    const known = folders.get(folder);
    if (known) known.add(key);
    else folders.set(folder, new Set([key]));
  });
  return folders;
}
