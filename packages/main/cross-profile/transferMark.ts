import { createHash } from 'node:crypto';
import type { HeadObjectCommandOutput } from '@aws-sdk/client-s3';
import { isSameETag } from '../s3/eTags.ts';
import type { TransferRun } from './transferRun.ts';

type Source = Pick<HeadObjectCommandOutput, 'ETag' | 'ContentLength' | 'LastModified'>;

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

/** The token with the time of the original, whose metadata can change without its ETag. */
function tokenOf(token: string, { LastModified }: Source): string {
  return `${token}-${Number(LastModified ?? 0)
    .toString(16)
    .padStart(12, '0')}`;
}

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
  return found?.Metadata?.['mirelo-transfer-token'] === tokenOf(token, source) && isMarkedCopy(found, source);
}

/** Whether an object says that it is the whole copy of just this original, whichever job has made it. */
export function isMarkedCopy(found: HeadObjectCommandOutput | undefined, source: Source): boolean {
  return (
    found?.ContentLength === source.ContentLength &&
    found?.Metadata?.['mirelo-source-size'] === String(source.ContentLength) &&
    isSameETag(found?.Metadata?.['mirelo-source-etag'], source.ETag)
  );
}

/**
 * Whether an object was written under a token, of whatever state of its original. Some tools keep the metadata of what they
 * edit: that has another size then.
 */
export function hasToken(found: HeadObjectCommandOutput | undefined, token: string): boolean {
  const { 'mirelo-transfer-token': mark, 'mirelo-source-size': size } = found?.Metadata ?? {};
  return mark?.startsWith(token) === true && size === String(found?.ContentLength);
}

/** What users have noted about an object, without the mark that a transfer has added. */
export function withoutMark(metadata: Record<string, string> = {}): Record<string, string> {
  const mark = Object.keys(markOf('', {}));
  return Object.fromEntries(Object.entries(metadata).filter(([name]) => !mark.includes(name)));
}
