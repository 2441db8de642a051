import { hash } from 'node:crypto';
import type { Readable } from 'node:stream';
import { GetObjectCommand, PutObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { SavedText } from '@corvane/bridge/objects/objectText.ts';
import { uninterrupted } from '../../connections/index.ts';
import {
  attemptsOf,
  isAccessDenied,
  isFailedCondition,
  isTransientTransferError,
} from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { refusedWithAcl } from '../../s3/copying/copyErrors.ts';
import { copyWithRights } from '../../s3/copying/copyObject.ts';
import { lookBeforeRepeating } from '../../s3/copying/lookBeforeRepeating.ts';
import type { WrittenObject } from '../../s3/copying/losableTags.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { preserveNotesFromHead, preserveRequestParams } from '../../s3/preservation.ts';
import { type ReplacedObject, readReplaced } from '../../s3/readReplaced.ts';
import { repeatHeaders } from '../../s3/repeatHeaders.ts';
import { hasOwnVersion, isSuspended, keepNullVersion } from '../../s3/versioning.ts';
import { checkCondition, type WriteCondition, writeOnCondition } from '../../s3/writeOnCondition.ts';
import { pack } from '../../text/packing.ts';
import { streamToBuffer } from '../preview/streamToBuffer.ts';
import { readText } from './readText.ts';
import { buildTextEditBackupKey, type ValidEdit } from './textEdit.ts';

/** The object was another one before anything was written. */
export class ChangedSinceOpened extends Error {
  readonly currentETag: string | undefined;

  constructor(currentETag: string | undefined) {
    super(
      'The object changed after it was opened. Reload before saving so a newer version is not overwritten.',
    );
    this.currentETag = currentETag;
  }
}

/**
 * Replaces the text of an object that is still as the user has opened it. All else about it stays, and so does a copy of it as
 * it was, if the user wants one.
 */
export async function saveText(client: () => S3Client, edit: ValidEdit): Promise<SavedText> {
  const replaced = await readReplaced(client, edit);
  const { head, lostAccess } = replaced;
  if (head.ETag !== edit.expectedETag) throw new ChangedSinceOpened(head.ETag);
  const { mark, packing, notEditable } = await readText(client(), edit);
  if (notEditable) throw codedError('NotText', notEditable);
  if (hasOwnVersion(head) && (await isSuspended(client(), edit.bucketName))) {
    await keepNullVersion(client(), edit);
  }
  const backup = edit.createBackup ? await backUp(client(), edit, head) : undefined;
  const text = Buffer.concat([mark, Buffer.from(edit.content)]);
  const body = packing ? await pack(text, packing) : text;
  const writer = client();
  const saved = await write(writer, edit, body, replaced).catch((error) =>
    uninterrupted(() => settle(writer, edit, body, replaced, error)),
  );
  const warnings = [backup?.warning, ...preserveNotesFromHead(head), await uninterrupted(lostAccess)];
  return {
    eTag: saved.ETag,
    versionId: saved.VersionId,
    backupKey: backup?.key,
    warning: warnings.filter(Boolean).join(' ') || undefined,
  };
}

/** Only its owner can read the copy: what is taken out of a public text may be meant to be public no more. */
async function backUp(client: S3Client, { bucketName, key: sourceKey }: ValidEdit, head: ObjectHead) {
  const key = buildTextEditBackupKey(sourceKey);
  const { lacks } = await copyWithRights({
    client,
    bucketName,
    sourceKey,
    destinationKey: key,
    source: { ...head, StorageClass: undefined },
    acl: {},
    isSuspended,
  });
  return { key, warning: lacks && `The backup was made without ${lacks}.` };
}

async function write(
  client: S3Client,
  { bucketName, key, expectedETag, contentType }: ValidEdit,
  body: Buffer,
  { head, preserve }: ReplacedObject,
): Promise<WrittenObject> {
  const place = { client, bucketName, key };
  const unchanged = { IfMatch: expectedETag };
  const check = () => checkCondition(place, unchanged);
  // A compatible server may overlook the condition.
  if (client.config.isCustomEndpoint) await check();
  return await writeOnCondition(place, unchanged, (condition: WriteCondition) => {
    const command = new PutObjectCommand({
      ...preserveRequestParams(preserve),
      ...condition,
      Bucket: bucketName,
      Key: key,
      Body: body,
      // Buckets with a default retention (Object Lock) take nothing without a checksum, which only AWS gets by itself.
      ContentMD5: hash('md5', body, 'base64'),
      ContentType: contentType,
    });
    command.middlewareStack.use(repeatHeaders(head));
    command.middlewareStack.use(lookBeforeRepeating(check));
    return client.send(command);
  });
}

/** Looks whether the text was saved by a write whose answer was lost: its repetition is refused. Says why it was not. */
async function settle(
  client: S3Client,
  { bucketName, key }: ValidEdit,
  body: Buffer,
  { preserve }: ReplacedObject,
  error: unknown,
): Promise<WrittenObject> {
  if (isFailedCondition(error) || attemptsOf(error) > 1 || isTransientTransferError(error)) {
    const now = await client
      .send(new GetObjectCommand({ Bucket: bucketName, Key: key }))
      .catch(() => undefined);
    const content = now && (await streamToBuffer(now.Body as Readable).catch(() => undefined));
    if (content?.equals(body)) return now!;
  }
  throw isAccessDenied(error) && preserve.acl ? refusedWithAcl(error) : error;
}
