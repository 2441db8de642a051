import { isDeepStrictEqual } from 'node:util';
import { CopyObjectCommand, type CopyObjectCommandInput, type S3Client } from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { attemptsOf, isFailedCondition, isTransientTransferError } from '../../awsErrors.ts';
import { codedError } from '../../codedError.ts';
import { uninterrupted } from '../../connections/index.ts';
import { type WriteCondition, writeOnCondition } from '../../writeOnCondition.ts';
import { headObject, isSameObject, type ObjectHead } from '../findObject.ts';
import { type AclReader, type CopiedAcl, createAclReader } from './accessRights.ts';
import { s3PartLimits } from './copyParts.ts';
import { copySource, storageOf } from './copyTask.ts';
import { readLosableTags, writeLostTags } from './losableTags.ts';
import { repeatHeaders } from './repeatHeaders.ts';
import { toUserMetadata } from './userMetadata.ts';

/** An object as it was seen: only that one is rewritten. */
export interface RewriteTarget extends ObjectAddress {
  versionId?: string | undefined;
  /** With its quotes. */
  expectedETag?: string | undefined;
}

/** What a rewrite may change. What is missing stays as it is; the empty text removes a header. */
export type RewrittenHeaders = Pick<
  CopyObjectCommandInput,
  'CacheControl' | 'ContentDisposition' | 'ContentEncoding' | 'ContentLanguage' | 'ContentType' | 'Metadata'
>;

/** A rewrite for which everything has been read. */
interface Rewrite {
  client: S3Client;
  address: ObjectAddress;
  found: ObjectHead;
  headers: RewrittenHeaders;
  acl: CopiedAcl;
}

/**
 * Gives an object other metadata, which S3 only does by copying it onto itself. Everything else about it stays, and a newer
 * one that has taken its key is left alone. Answers what could not be kept, for the user.
 */
export async function rewriteObject(
  client: () => S3Client,
  { versionId, expectedETag, ...address }: RewriteTarget,
  change: (found: ObjectHead) => RewrittenHeaders,
  readAcl: AclReader = createAclReader(),
): Promise<{ warning?: string }> {
  const found = await headObject(client(), address.bucketName, address.key);
  const isExpected =
    (!expectedETag || found.ETag === expectedETag) &&
    (!versionId || (found.VersionId ?? 'null') === versionId);
  if (!isExpected) throw changedSince();
  if ((found.ContentLength ?? 0) > s3PartLimits.singleCopyLimit) {
    throw codedError('EntityTooLarge', 'Metadata rewrite exceeds the 5 GB CopyObject limit');
  }
  // Read after the object: if another one comes in between, the copy is refused.
  const acl = await readAcl(client(), address);
  const tags = await readLosableTags(client(), address);
  const rewrite = { client: client(), address, found, headers: merge(found, change(found)), acl };
  return await uninterrupted(async () => {
    const { VersionId } = await copyOntoItself(rewrite).catch((error) => settle(rewrite, error));
    const isStillThere = async () => !!(await findRewritten(rewrite));
    return await writeLostTags(rewrite.client, address, tags, VersionId, isStillThere);
  });
}

const changedSince = () =>
  codedError('PreconditionFailed', 'Object changed after preview; refresh before applying');

function merge(found: ObjectHead, change: RewrittenHeaders): RewrittenHeaders {
  const header = (name: Exclude<keyof RewrittenHeaders, 'Metadata'>) =>
    (change[name] ?? found[name]) || undefined;
  return {
    CacheControl: header('CacheControl'),
    ContentDisposition: header('ContentDisposition'),
    ContentEncoding: header('ContentEncoding'),
    ContentLanguage: header('ContentLanguage'),
    ContentType: header('ContentType'),
    Metadata: toUserMetadata(change.Metadata ?? found.Metadata ?? {}, found.Metadata),
  };
}

async function copyOntoItself({ client, address, found, headers, acl }: Rewrite) {
  const { bucketName, key } = address;
  const { isCustomEndpoint } = client.config;
  // Such a server may overlook the conditions.
  if (isCustomEndpoint && !isSameObject(found, await headObject(client, bucketName, key)))
    throw changedSince();
  // The date also tells of new metadata, which leave the ETag as it is. S3 ignores it beside an ETag of the source.
  const ofSource = isCustomEndpoint
    ? { CopySourceIfMatch: found.ETag }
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
      ...headers,
      MetadataDirective: 'REPLACE',
    });
    command.middlewareStack.use(repeatHeaders(found));
    return client.send(command);
  };
  return await writeOnCondition({ client, bucketName, key }, { IfMatch: found.ETag }, copy);
}

/** Looks whether a copy has been made whose answer was lost: its repetition is refused. */
async function settle(rewrite: Rewrite, error: unknown): Promise<ObjectHead> {
  const isUnsure = attemptsOf(error) > 1 || isTransientTransferError(error);
  const made = isUnsure && (await findRewritten(rewrite).catch(() => undefined));
  if (made) return made;
  throw isFailedCondition(error) ? changedSince() : error;
}

/** The object, if it is there as it was to become. */
async function findRewritten({ client, address, found, headers }: Rewrite): Promise<ObjectHead | undefined> {
  const now = await headObject(client, address.bucketName, address.key);
  const isOurs =
    !isSameObject(found, now) &&
    now.ContentLength === found.ContentLength &&
    Object.entries(headers).every(
      ([name, value]) => value === undefined || isDeepStrictEqual(now[name as keyof ObjectHead], value),
    );
  return isOurs ? now : undefined;
}
