import { join } from 'node:path';
import { HeadObjectCommand } from '@aws-sdk/client-s3';
import { inLanes } from '../../../async/inLanes.ts';
import { isETagOfCiphertext, plainMd5FromETag } from '../../../s3/eTags.ts';
import { contentMtimeFromMetadata } from '../../contentMtimeFromMetadata.ts';
import { hashLocalFileMd5 } from './hashLocalFile.ts';
import type { SharedItem, SharedPlace } from './sharedItems.ts';

/** Reading more large files than these would take long. Of the others, the times decide. */
const mostHashed = 2000;
/** In bytes. To read a smaller file takes less than to ask about its object. */
const smallFile = 256 * 1024;

/**
 * Finds out whether files and objects are equal by the MD5 that S3 has listed, and otherwise when the content of the objects was
 * last changed. S3 only knows when they were uploaded: an old copy that was uploaded late would look newer than it is, and
 * replace what the user has edited. What cannot be found out is left open.
 */
export async function enrichSharedSyncItems(
  shared: readonly SharedItem[],
  { root, bucket, client }: SharedPlace,
): Promise<void> {
  // Mostly the same for a whole bucket, and then reading files for their MD5 would be in vain.
  let areEncrypted = false;
  await inLanes(16, shared.entries(), async ([index, { file, object }]) => {
    // Fails once the comparison is to end.
    const s3 = client();
    const md5 = plainMd5FromETag(object.eTag);
    const hashFile = async () => {
      const isWorthIt = index < mostHashed || file.size <= smallFile;
      if (!md5 || file.size !== object.size || !isWorthIt) return;
      file.md5 ??= await hashLocalFileMd5(join(root, file.realName)).catch(() => undefined);
    };
    if (!areEncrypted) await hashFile();
    if (file.md5 && file.md5 === md5) return;

    const address = { Bucket: bucket, Key: object.realName, IfMatch: object.eTag };
    const head = await s3.send(new HeadObjectCommand(address)).catch(() => undefined);
    if (!head) return;
    object.contentModifiedAt = contentMtimeFromMetadata(head.Metadata);
    areEncrypted = isETagOfCiphertext(head);
    if (areEncrypted) return;
    object.md5 = md5;
    await hashFile();
  });
}
