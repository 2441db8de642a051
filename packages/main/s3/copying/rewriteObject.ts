import { isDeepStrictEqual } from 'node:util';
import { CopyObjectCommand, type CopyObjectCommandInput, type S3Client } from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { uninterrupted } from '../../connections/index.ts';
import {
  attemptsOf,
  isAccessDenied,
  isFailedCondition,
  isTransientTransferError,
} from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { type AclReader, createAclReader, oncePerBucket } from '../access-rights/accessRights.ts';
import type { CopiedAcl } from '../access-rights/copiedAcl.ts';
import { watchAccess } from '../access-rights/watchAccess.ts';
import { checkSameObject, headObject, type ObjectHead } from '../findObject.ts';
import { repeatHeaders } from '../repeatHeaders.ts';
import { hasOwnVersion, isSuspended, keepNullVersion } from '../versioning.ts';
import { type WriteCondition, writeOnCondition } from '../writeOnCondition.ts';
import { refusedWithAcl, withAdvice } from './copyErrors.ts';
import { s3PartLimits } from './copyParts.ts';
import { type ContentDescription, contentOf, copySource, ifUnchanged, storageOf } from './copyTask.ts';
import { lookBeforeRepeating } from './lookBeforeRepeating.ts';
import { readLosableTags, type WrittenObject, writeLostTags } from './losableTags.ts';
import { readUserMetadata } from './userMetadata.ts';

/** An object as it was seen: only that one is rewritten. */
export interface RewriteTarget extends ObjectAddress {
  versionId?: string | undefined;
  /** With its quotes. */
  expectedETag?: string | undefined;
}

/** What a run over many objects has to find out only once. */
interface RewritingRun {
  readAcl: AclReader;
  isSuspended: typeof isSuspended;
}

export function beginRewriting(): RewritingRun {
  return { readAcl: createAclReader(), isSuspended: oncePerBucket(isSuspended) };
}

/** What an object is to become; what is left out stays. */
type RewrittenObject = ContentDescription & Pick<CopyObjectCommandInput, 'StorageClass'>;

/** A rewrite for which everything has been read. */
interface Rewrite {
  client: S3Client;
  address: ObjectAddress;
  found: ObjectHead;
  content: RewrittenObject;
  /** The object's rights; none where the user may not know them. */
  acl: CopiedAcl | undefined;
}

/**
 * Gives an object other metadata, which S3 only does by copying it onto itself. Everything else about it stays, and a newer
 * one that has taken its key is left alone. What `change` leaves out stays, too; the empty text removes a header. Answers
 * what could not be kept, for the user.
 */
export async function rewriteObject(
  ...rewrite: Parameters<typeof replaceByItself>
): Promise<{ warning?: string }> {
  const { warning } = await replaceByItself(...rewrite);
  return warning ? { warning } : {};
}

/** Does as `rewriteObject`, also for another storage class, and tells what has been written. */
export async function replaceByItself(
  client: () => S3Client,
  { versionId, expectedETag, ...address }: RewriteTarget,
  change: (found: ObjectHead) => RewrittenObject,
  run: RewritingRun = beginRewriting(),
): Promise<{ made: WrittenObject; warning?: string | undefined }> {
  const found = await headObject(client(), address.bucketName, address.key);
  if ((found.ContentLength ?? 0) > s3PartLimits.singleCopyLimit) {
    throw codedError('EntityTooLarge', 'Metadata rewrite exceeds the 5 GB CopyObject limit');
  }
  const isExpected =
    (!expectedETag || found.ETag === expectedETag) &&
    (!versionId || (found.VersionId ?? 'null') === versionId);
  if (!isExpected) throw changedSince();
  if (hasOwnVersion(found) && (await run.isSuspended(client(), address.bucketName))) {
    await keepNullVersion(client(), address);
  }
  // Read after the object: if another one comes in between, the copy is refused.
  const acl = await run.readAcl(client(), address);
  const lostAccess = await watchAccess(client(), address, acl);
  const { tags, warning } = await readLosableTags(client(), address);
  const { StorageClass = found.StorageClass, ...description } = change(found);
  const content = { StorageClass, ...contentOf(found, description) };
  const rewrite = { client: client(), address, found, content, acl };
  // The copy itself can be interrupted: otherwise nobody could sign out on a dead line.
  const made = await copyOntoItself(rewrite).catch((error) => uninterrupted(() => settle(rewrite, error)));
  const fault = await uninterrupted(() => writeLostTags(rewrite.client, address, tags, made));
  const warnings = [
    fault ? `Its tags were lost, and could not be written again (${fault}).` : warning,
    await lostAccess(),
  ].filter(Boolean);
  return { made, warning: warnings.join(' ') || undefined };
}

const changedSince = () =>
  codedError('PreconditionFailed', 'Object changed after preview; refresh before applying');

async function copyOntoItself({ client, address, found, content, acl }: Rewrite): Promise<WrittenObject> {
  const { bucketName, key } = address;
  const { isCustomEndpoint } = client.config;
  const check = () => checkSameObject(client, bucketName, key, found);
  // A compatible server may overlook the conditions.
  if (isCustomEndpoint) await check();
  // The date also tells of new metadata, which leave the ETag as it is. S3 ignores it beside an ETag of the source.
  const ofSource = isCustomEndpoint
    ? ifUnchanged(client, found)
    : { CopySourceIfUnmodifiedSince: found.LastModified };
  const copy = (condition: WriteCondition) => {
    const command = new CopyObjectCommand({
      Bucket: bucketName,
      Key: key,
      CopySource: copySource(bucketName, key),
      ...(condition.IfMatch && ofSource),
      ...condition,
      ...storageOf(found),
      ...acl,
      ...content,
      MetadataDirective: 'REPLACE',
    });
    command.middlewareStack.use(repeatHeaders(found));
    command.middlewareStack.use(lookBeforeRepeating(check));
    return client.send(command);
  };
  const place = { client, bucketName, key };
  const { VersionId, CopyObjectResult } = await writeOnCondition(place, { IfMatch: found.ETag }, copy);
  return { VersionId, ETag: CopyObjectResult?.ETag };
}

/** Looks whether a copy has been made whose answer was lost: its repetition is refused. Says why there is none. */
async function settle(rewrite: Rewrite, error: unknown): Promise<WrittenObject> {
  const isUnsure = attemptsOf(error) > 1 || isTransientTransferError(error);
  const made = isUnsure && (await findRewritten(rewrite).catch(() => undefined));
  if (made) return made;
  if (isFailedCondition(error)) throw changedSince();
  if (!isAccessDenied(error) || !Object.keys(rewrite.acl ?? {}).length) throw withAdvice(error);
  throw refusedWithAcl(error);
}

/** The object, if it is there as it was to become. */
async function findRewritten({ client, address, found, content }: Rewrite): Promise<ObjectHead | undefined> {
  const now = await headObject(client, address.bucketName, address.key);
  const { Metadata, StorageClass, ...headers } = content;
  const isRewritten =
    now.ContentLength === found.ContentLength &&
    (now.StorageClass ?? 'STANDARD') === (StorageClass ?? 'STANDARD') &&
    // S3 may write the same text in another form.
    isDeepStrictEqual(readUserMetadata(now.Metadata), readUserMetadata(Metadata)) &&
    Object.entries(headers).every(([name, value]) => {
      const [is, was] = [now, found].map((object) => object[name as keyof ObjectHead]);
      // In the place of some removed headers S3 puts its own.
      return value === undefined ? is === undefined || is !== was : is === value;
    });
  return isRewritten ? now : undefined;
}
