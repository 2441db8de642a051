import { createHash } from 'node:crypto';
import type { HeadObjectCommandOutput } from '@aws-sdk/client-s3';
import { contentMd5 } from '../s3/copying/contentChecks.ts';
import { isSameETag, plainMd5FromETag } from '../s3/eTags.ts';
import type { ObjectHead } from '../s3/findObject.ts';
import type { TransferRun } from './transferRun.ts';

type Source = Partial<HeadObjectCommandOutput>;

/**
 * The name by which a job knows the copies that it has written itself, in this run or an earlier one. It follows from the job
 * and the original, so it needs no record. Retries have that of the first job.
 */
export function transferToken(
  { id, firstJobId = id }: TransferRun['job'],
  key: string,
  versionId = '',
): string {
  const hash = createHash('sha256')
    .update(JSON.stringify([firstJobId, key, versionId]))
    .digest('hex');
  return hash.slice(0, 20).replace(/^(.{8})(.{4})(.{4})/, '$1-$2-$3-');
}

/** In the place of the time's first digit, which is always 0: the ETag of the original is the MD5 of its content. */
const tellsMd5 = '8';

/** The token with the time of the original, whose metadata can change without its ETag. */
function tokenOf(token: string, source: Source): string {
  const time = Number(source.LastModified ?? 0).toString(16);
  return `${token}-${isMd5Known(source) ? tellsMd5 : '0'}${time.padStart(11, '0')}`;
}

const isMd5Known = (object: Source) => contentMd5(object) !== undefined;

/** What a copy says of itself in its metadata. */
export function markOf(token: string, source: Source): Record<string, string> {
  return {
    'mirelo-transfer-token': tokenOf(token, source),
    'mirelo-source-etag': source.ETag ?? '',
    'mirelo-source-size': String(source.ContentLength),
  };
}

/** Whether an object is the whole copy of just this original, made under this token. */
export function isCommitted(
  found: HeadObjectCommandOutput | undefined,
  token: string,
  source: Source,
): boolean {
  const mark = found?.Metadata?.['mirelo-transfer-token'];
  // Earlier versions did not note what the ETag is.
  const isOfToken = [source, { ...source, ETag: undefined }].some((one) => mark === tokenOf(token, one));
  return isOfToken && isMarkedCopy(found, source);
}

/** Whether an object says that it is the whole copy of just this original, whichever job has made it. */
export function isMarkedCopy(found: ObjectHead | undefined, source: Source): boolean {
  const { 'mirelo-source-size': size, 'mirelo-source-etag': eTag } = found?.Metadata ?? {};
  const isOfSource = size === String(source.ContentLength) && isSameETag(eTag, source.ETag);
  return isOfSource && !isRewritten(found!, source);
}

/** Whether an object was written under a token, of whatever state of its original, and not edited since. */
export function hasToken(found: ObjectHead | undefined, token: string): boolean {
  return found?.Metadata?.['mirelo-transfer-token']?.startsWith(token) === true && !isRewritten(found);
}

/**
 * Whether an object has a mark, but other bytes than those it was written with: mount programs keep the metadata of what they
 * save. Marks of earlier versions tell it only together with the original as it is now.
 */
export function isRewritten(found: ObjectHead, original: Source = {}): boolean {
  const {
    'mirelo-transfer-token': mark = '',
    'mirelo-source-size': size,
    'mirelo-source-etag': eTag,
  } = found.Metadata ?? {};
  if (!mark) return false;
  if (size !== String(found.ContentLength)) return true;
  const [noted, md5] = [plainMd5FromETag(eTag), contentMd5(found)];
  const isComparable = (originalTimeOf(found) && mark.at(-12) === tellsMd5) || isMd5Known(original);
  return isComparable && noted !== undefined && md5 !== undefined && noted !== md5;
}

/** Before that, S3 had no objects. */
const firstTime = Date.UTC(2006);

/** When the original was written of which an object is a copy, in milliseconds. The marks of early versions end in random digits. */
export function originalTimeOf({ Metadata }: ObjectHead): number | undefined {
  const time = Number.parseInt(Metadata?.['mirelo-transfer-token']?.slice(-11) ?? '', 16);
  return time > firstTime && time < Date.now() + 86_400_000 ? time : undefined;
}

/** What users have noted about an object, without the mark that a transfer has added. */
export function withoutMark(metadata: Record<string, string> = {}): Record<string, string> {
  const mark = Object.keys(markOf('', {}));
  return Object.fromEntries(Object.entries(metadata).filter(([name]) => !mark.includes(name)));
}
