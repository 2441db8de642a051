import { hash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { HeadObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { SyncItem } from '@corvane/bridge/two-panes/localSync.ts';
import { hasOutdatedNotes } from '../s3/copying/contentChecks.ts';
import { isETagOfCiphertext, plainMd5FromETag } from '../s3/eTags.ts';
import { SOURCE_SHA_METADATA } from '../transfers/index.ts';
import { hashLocalFile, hashLocalFileMd5 } from '../two-panes/index.ts';

interface Place {
  /** The local folder, by its real path. */
  root: string;
  bucket: string;
  client: () => S3Client;
}

/**
 * Tells whether a file and an object have the same content, whenever they were written: a build gives each file a new time. What
 * cannot be found out counts as different.
 */
export function contentComparer({ root, bucket, client }: Place) {
  // Mostly the same for a whole bucket, and then an MD5 would be made in vain.
  let areEncrypted = false;
  return async (file: SyncItem, object: SyncItem): Promise<boolean> => {
    if (file.size !== object.size) return false;
    const path = join(root, file.realName);
    const md5 = plainMd5FromETag(object.eTag);
    const hasMd5 = async () => md5 !== undefined && (await md5Of(path, file.size)) === md5;
    const isLookedAtFirst = areEncrypted;
    if (!isLookedAtFirst && (await hasMd5())) return true;

    const address = { Bucket: bucket, Key: object.realName, IfMatch: object.eTag };
    const head = await client().send(new HeadObjectCommand(address));
    areEncrypted = isETagOfCiphertext(head);
    if (md5 && !areEncrypted) return isLookedAtFirst && (await hasMd5());
    const noted = head.Metadata?.[SOURCE_SHA_METADATA];
    if (!noted || hasOutdatedNotes(head)) return false;
    return (await hashLocalFile(path)) === Buffer.from(noted, 'hex').toString('base64');
  };
}

/** In bytes. To hand a smaller file to another thread takes longer than to read it here. */
const smallFile = 64 * 1024;

async function md5Of(path: string, size: number): Promise<string | undefined> {
  return size > smallFile ? await hashLocalFileMd5(path) : hash('md5', await readFile(path));
}
