/*
 * Reads a file into one buffer, derives its hashes and metadata from that, and writes it with a
 * single PUT under the task's condition. Depending on the task it first looks at what is at the
 * place. When the look or the write fails, it searches for an object with this upload's token,
 * size and hash before the error counts.
 */
import { hash } from 'node:crypto';
import { crc32 } from 'node:zlib';
import type { S3Client } from '@aws-sdk/client-s3';
import { CONTENT_CRC32_METADATA, CONTENT_MD5_METADATA } from '../../../s3/copying/contentChecks.ts';
import { checkCondition, RefusedConditions, writeOnCondition } from '../../../s3/writeOnCondition.ts';
import {
  COMPLETION_TOKEN_METADATA,
  crc32ToBase64,
  MultipartSourceChangedError,
  SOURCE_SHA_METADATA,
  writtenAllTheSame,
} from '../../multipart/index.ts';
import type { UploadTask } from '../messages.ts';
import { checkFreeDirectly } from './checkFreeDirectly.ts';
import { putSmallObject } from './putSmallObject.ts';
import { conditionalWriteParams, objectParams } from './requestParams.ts';
import type { SourceFile } from './sourceFile.ts';
import { reconcileSinglePut, type WrittenObject } from './writtenObject.ts';

interface WholeFile {
  client: S3Client;
  task: UploadTask;
  source: SourceFile;
  hasWebsiteAcl: boolean;
  /** Marks the object that this upload writes. */
  completionToken: string;
  signal: AbortSignal;
}

/** The object as S3 has written it. */
export type Sent = WrittenObject & { Location?: string | undefined; warning?: string | undefined };

/**
 * Every call passes this same instance to writeOnCondition, so whatever it gathers outlives a
 * single upload.
 */
const refusedConditions = new RefusedConditions();

/** Sends a small file in one request, as it is at one moment. */
export async function sendWhole(file: WholeFile): Promise<Sent> {
  const { client, task, source, hasWebsiteAcl, completionToken, signal } = file;
  const body = await source.readWhole();
  const sourceSha256 = hash('sha256', body);
  const md5 = hash('md5', body, 'buffer');
  const { decidedOn } = task;
  // This runs before the try block, so a file that differs from the one decided on fails without
  // any request.
  if (decidedOn?.md5 && md5.toString('hex') !== decidedOn.md5) throw new MultipartSourceChangedError();
  const place = { Bucket: task.bucketName, Key: task.s3Key };
  const params = objectParams(task, hasWebsiteAcl);
  // The upload's own metadata comes last and overrides entries of the same name. A defined field
  // that putSmallObject has no header for, such as ContentEncoding, makes it use the SDK instead
  // of the direct request. The condition is left out here and comes in through writeOnCondition.
  const input = {
    ...place,
    ...params,
    Body: body,
    ContentLength: body.length,
    ...(body.length && { ContentMD5: md5.toString('base64') }),
    Metadata: {
      ...params.Metadata,
      ...((task.metadata || task.editInPlace) && {
        [CONTENT_MD5_METADATA]: md5.toString('hex'),
        [CONTENT_CRC32_METADATA]: crc32ToBase64(crc32(body)),
      }),
      [SOURCE_SHA_METADATA]: sourceSha256,
      [COMPLETION_TOKEN_METADATA]: completionToken,
    },
  };
  const objectPlace = { client, bucketName: task.bucketName, key: task.s3Key };
  const condition = conditionalWriteParams(task);
  const check = () => checkCondition(objectPlace, condition);
  // Servers other than AWS may overlook a condition, or refuse to know it.
  const mustLook = client.config.isCustomEndpoint && Object.keys(condition).length > 0;
  // A bandwidth limit also rules out the direct request, because putSmallObject paces the body
  // within the SDK's command.
  const options = {
    bytesPerSecond: task.bandwidthLimitBps,
    beforeRepeating: mustLook ? check : undefined,
  };
  // The looks belong inside the try: after a lost answer, the object they find may be the one that
  // an earlier try wrote with the same token.
  try {
    if (task.looksFirst && !task.ifMatch) await checkFreeDirectly(objectPlace, signal);
    // Hours can lie between two tries.
    else if ((task.editInPlace || task.looksFirst) && mustLook) await check();
    // Without the await, a rejected write would leave the function past the catch below.
    return await writeOnCondition(
      objectPlace,
      condition,
      (asked) => putSmallObject(client, { ...input, ...asked }, sourceSha256, signal, options),
      refusedConditions,
    );
  } catch (error) {
    // The object may be there all the same: the answer got lost, or a stop came too late.
    const look = reconcileSinglePut({
      client,
      bucket: task.bucketName,
      key: task.s3Key,
      size: body.length,
      completionToken,
      sourceSha256,
    });
    // The look gets no abort signal, so it can still be made after the upload was stopped.
    return await writtenAllTheSame(error, look);
  }
}
