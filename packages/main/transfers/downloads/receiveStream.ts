/*
 * Sends one GetObject that starts at the file's present end and appends the body chunk by chunk,
 * after `transformBody` if there is one. ETag and range are checked before anything is appended.
 * An abort, a long silence or a checksum mismatch ends it with an error, and the bytes appended
 * until then stay in the file.
 */
import { addAbortSignal, type Readable } from 'node:stream';
import { GetObjectCommand, type GetObjectCommandOutput } from '@aws-sdk/client-s3';
import { isSameETag } from '../../s3/eTags.ts';
import type { DownloadOptions, DownloadTarget } from './downloadOptions.ts';
import { anotherRevision, TransferIntegrityError, wrongRange } from './errors.ts';
import type { PartialFile } from './partialFile.ts';
import { parseContentRange } from './receiving/answerHead.ts';
import { longestSilence, nothingArrived } from './receiving/silence.ts';

/** Receives what is missing of an object as one answer. It stops early when there is more than there should be. */
export async function receiveStream(
  { bucket, key, versionId, size, eTag }: DownloadTarget,
  file: PartialFile,
  { send, signal, transformBody }: Pick<DownloadOptions, 'send' | 'signal' | 'transformBody'>,
): Promise<GetObjectCommandOutput> {
  const command = new GetObjectCommand({
    Bucket: bucket,
    Key: key,
    VersionId: versionId,
    IfMatch: eTag,
    Range: file.length > 0 ? `bytes=${file.length}-` : undefined,
  });
  const output = await send(command, signal && { abortSignal: signal });
  const source = output.Body as Readable | undefined;
  if (!source) throw Object.assign(new Error(`S3 returned no body for ${key}`), { code: 'NetworkingError' });
  const body = transformBody?.(source) ?? source;
  if (signal) addAbortSignal(signal, body);
  // Each chunk starts the wait anew; when it runs out, the destroyed body makes the loop below
  // throw.
  const silence = setTimeout(() => body.destroy(nothingArrived()), longestSilence);
  try {
    // Not every storage minds the condition that it was sent.
    if (eTag && output.ETag && !isSameETag(eTag, output.ETag)) throw anotherRevision(key);
    // With 500 bytes in the file, `bytes 500-999/1000` goes on at 500. Without the header the
    // answer counts as the whole object, so the file is emptied first. Any other start would leave
    // a gap or an overlap and is refused.
    const start = output.ContentRange ? parseContentRange(output.ContentRange)?.start : 0;
    if (start === 0 && file.length > 0) await file.empty();
    if (start !== file.length) throw wrongRange(key);
    for await (const chunk of body) {
      silence.refresh();
      await file.append(chunk);
      if (file.length > size) break;
    }
    return output;
  } catch (error) {
    // The client compares the bytes with the checksum that came with them.
    const { message } = error as Error;
    if (!message.startsWith('Checksum mismatch')) throw error;
    throw new TransferIntegrityError('ChecksumMismatch', `${key}: ${message}`);
  } finally {
    clearTimeout(silence);
    body.destroy();
    source.destroy();
  }
}
