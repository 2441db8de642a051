import { join } from 'node:path';
import { HeadObjectCommand } from '@aws-sdk/client-s3';
import type { SyncItem } from '@corvane/bridge/two-panes/localSync.ts';
import { inLanes } from '../../../async/inLanes.ts';
import {
  CONTENT_MD5_METADATA,
  contentMd5,
  hasOutdatedNotes,
  withProof,
} from '../../../s3/copying/contentChecks.ts';
import { isETagOfCiphertext, plainMd5FromETag } from '../../../s3/eTags.ts';
import type { ObjectHead } from '../../../s3/findObject.ts';
import { SOURCE_SHA_METADATA } from '../../../transfers/index.ts';
import { contentMtimeFromMetadata } from '../../contentMtimeFromMetadata.ts';
import { hashLocalFileMd5 } from './hashLocalFile.ts';
import type { SharedItem, SharedPlace } from './sharedItems.ts';
import { hashObject } from './verifyContents.ts';

/** Reading more large files than these would take long. Of the others, the times decide. */
const mostHashed = 2000;
/** In bytes. To read a smaller file takes less than to ask about its object. */
const smallFile = 256 * 1024;
/** In bytes: so much of objects is read altogether, where nothing else tells whether their notes still hold. */
const mostRead = 64 * 1024 ** 2;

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
  let left = mostRead;
  const read = async (object: SyncItem) => {
    if (object.size > left) return undefined;
    left -= object.size;
    return await hashObject(client(), bucket, object).catch(() => undefined);
  };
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
    const look = (more = {}) =>
      s3.send(new HeadObjectCommand({ ...address, ...more })).catch(() => undefined);
    const head = await withProof(await look(), look);
    if (!head) return;
    const noted = contentMtimeFromMetadata(head.Metadata);
    if (noted && !(await isRewritten(head, () => read(object)))) object.contentModifiedAt = noted;
    areEncrypted = isETagOfCiphertext(head);
    if (areEncrypted) return;
    object.md5 = md5;
    await hashFile();
  });
}

/**
 * Whether an object has other bytes than those that its notes are about: mount programs keep the notes of what they save. Uploads in
 * parts, and those of earlier versions, did not note what an ETag can be compared with. `read` answers the SHA-256 in Base64.
 */
async function isRewritten(object: ObjectHead, read: () => Promise<string | undefined>): Promise<boolean> {
  const { [CONTENT_MD5_METADATA]: md5, [SOURCE_SHA_METADATA]: noted } = object.Metadata ?? {};
  if (md5 || !noted || !contentMd5(object)) return hasOutdatedNotes(object);
  const sha256 = await read();
  return sha256 !== undefined && sha256 !== Buffer.from(noted, 'hex').toString('base64');
}
