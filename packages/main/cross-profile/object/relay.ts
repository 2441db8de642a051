import type { Readable } from 'node:stream';
import { GetObjectCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { contentMd5, wholeChecksum, wholeChecksumAlgorithm } from '../../s3/copying/contentChecks.ts';
import { ifUnchanged } from '../../s3/copying/copyTask.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { repeatHeaders } from '../../s3/repeatHeaders.ts';
import type { Carriage } from './carriage.ts';
import { commit, sourceChanged } from './commit.ts';
import { type CopyHeaders, headersOf } from './headers.ts';
import { sendKnown } from './sendKnown.ts';
import { sendStreamed } from './sendStreamed.ts';

/** Sends an object through this computer, in one request. */
export async function relayAtOnce(carriage: Carriage, Tagging: string | undefined): Promise<void> {
  const { run, source, destinationKey } = carriage;
  const { client, location } = run.destination;
  const put = (Body: Readable | '', headers: CopyHeaders) => {
    const command = new PutObjectCommand({
      ...headers,
      ...proofOf(carriage),
      Bucket: location.bucket,
      Key: destinationKey,
      Body,
      ContentLength: source.ContentLength,
    });
    command.middlewareStack.use(repeatHeaders(run.job.options.preserveMetadata ? source : {}));
    return command;
  };
  await sendKnown(carriage, { ...headersOf(carriage), Tagging }, (known) =>
    commit(carriage, (condition) => {
      const headers = { ...known, ...condition };
      if (!source.ContentLength) return client.send(put('', headers));
      return sendStreamed(
        client,
        () => openSource(carriage),
        (body) => put(body, headers),
        Boolean(contentMd5(source)),
      );
    }),
  );
}

/** Begins to read an object, or a range of it such as "bytes=0-99", if it is still the one that was found. */
export async function openSource(carriage: Carriage, Range?: string): Promise<Readable> {
  const { run, source } = carriage;
  const { Body, ContentLength, ETag } = await run.source.client.send(readingOf(carriage, Range));
  const body = Body as Readable;
  // Nobody else listens until it is sent on.
  body.on('error', () => {});
  if (isSameETag(ETag, source.ETag) && ContentLength === sizeOf(Range, source)) return body;
  body.destroy();
  throw sourceChanged();
}

/** Asks for the object that was found, and for no other one. */
export function readingOf({ run, key, versionId, source }: Carriage, Range?: string): GetObjectCommand {
  const { client, location } = run.source;
  return new GetObjectCommand({
    Bucket: location.bucket,
    Key: key,
    ...(versionId && { VersionId: versionId }),
    ...(Range && { Range }),
    IfMatch: ifUnchanged(client, source).CopySourceIfMatch,
  });
}

function sizeOf(range: string | undefined, { ContentLength }: Carriage['source']): number | undefined {
  const [, first, last] = /=(\d+)-(\d+)/.exec(range ?? '') ?? [];
  return last ? Number(last) - Number(first) + 1 : ContentLength;
}

/** What lets the destination refuse content that has changed on its way. */
function proofOf({ run, source }: Carriage) {
  if (run.destination.client.config.isCustomEndpoint) {
    const md5 = contentMd5(source);
    return md5 && { ContentMD5: Buffer.from(md5, 'hex').toString('base64') };
  }
  const algorithm = wholeChecksumAlgorithm(source);
  return (
    algorithm && {
      // Object Lock wants it beside the checksum.
      ChecksumAlgorithm: algorithm,
      [`Checksum${algorithm}`]: wholeChecksum(source, algorithm),
    }
  );
}
