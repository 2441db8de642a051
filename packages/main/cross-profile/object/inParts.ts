/*
 * Copies a large object as a multipart upload that a later run can go on with. An upload is taken
 * over from the noted steps or begun anew, its missing parts are sent, and joining them makes the
 * copy visible if the destination is still as it was found. Each part is noted as soon as it has
 * arrived, which is what a later run builds on.
 */
import type { Readable } from 'node:stream';
import {
  type CompletedPart,
  CompleteMultipartUploadCommand,
  CreateMultipartUploadCommand,
  UploadPartCommand,
  UploadPartCopyCommand,
} from '@aws-sdk/client-s3';
import { inLanes } from '../../async/inLanes.ts';
import { hasCode, isDefiniteRefusal } from '../../errors/awsErrors.ts';
import { checksumInParts } from '../../s3/copying/copyInParts.ts';
import { partRanges, planCopyParts } from '../../s3/copying/copyParts.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import { lookBeforeRepeating } from '../../s3/copying/lookBeforeRepeating.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { repeatHeaders } from '../../s3/repeatHeaders.ts';
import type { UploadOfParts } from '../transferItem.ts';
import type { TransferRun } from '../transferRun.ts';
import type { Carriage } from './carriage.ts';
import { checkDestination, commit, sourceChanged } from './commit.ts';
import { copiedFrom } from './copyDirectly.ts';
import { headersOf } from './headers.ts';
import { limitsOf } from './limits.ts';
import { isAsFound, lookAt } from './lookAt.ts';
import { openSource } from './relay.ts';
import { relayPastClients } from './relay-threads/relayPastClients.ts';
import { sendKnown } from './sendKnown.ts';
import { sendStreamed } from './sendStreamed.ts';
import { mostPartsAtOnce, sharedBy } from './sharedByRun.ts';
import { type BegunUpload, dropUpload, unfinishedUpload } from './uploads.ts';

/** Copies a large object in parts. Those that an earlier run has brought across are not sent again. */
export async function transferInParts(
  carriage: Carriage,
  route: TransferRun['route'],
  Tagging: string | undefined,
): Promise<void> {
  const { run, note } = carriage;
  const earlier = await usableUpload(carriage, route);
  const begun = earlier ?? (await beginUpload(carriage, route, Tagging));
  try {
    await sendMissingParts(carriage, begun);
    await joinParts(carriage, begun);
  } catch (error) {
    // An abort leaves the upload and its notes alone, so that the next run can continue. So does
    // an error that may pass, such as a lost connection; only an upload that is gone, refused for
    // good or outdated by a change on either side is dropped.
    if (run.signal.aborted) throw error;
    const isGone = hasCode(error, 'NoSuchUpload');
    const isFinal = isDefiniteRefusal(error) || hasCode(error, 'SourceChanged', 'DestinationChanged');
    if (!isGone && !isFinal) throw error;
    await dropUpload(run.destination, begun.upload);
    note({ s: 'dropped' });
    // Only an upload taken over from an earlier run is begun again. The empty `prior` hides it
    // from the second call, which therefore has no `earlier` and cannot start a third.
    if (!isGone || !earlier) throw error;
    // Buckets delete parts that have waited for too long.
    await transferInParts({ ...carriage, prior: [] }, route, Tagging);
  }
}

/** An upload of just this original by the same route. Any other one is dropped. */
async function usableUpload(
  { run, source, destinationKey, prior, note }: Carriage,
  route: TransferRun['route'],
): Promise<BegunUpload | undefined> {
  const begun = unfinishedUpload(prior);
  if (!begun) return undefined;
  const { upload } = begun;
  // An object written again with the same bytes can have the same ETag, so the time of writing
  // must agree too. The key must match because an upload is bound to its key from the start.
  const isOfSource =
    isSameETag(upload.eTag, source.ETag) && upload.written === source.LastModified?.getTime();
  if (upload.route === route && upload.key === destinationKey && isOfSource) return begun;
  await dropUpload(run.destination, upload);
  note({ s: 'dropped' });
  return undefined;
}

async function beginUpload(
  carriage: Carriage,
  route: TransferRun['route'],
  Tagging: string | undefined,
): Promise<BegunUpload> {
  const { run, source, destinationKey, note } = carriage;
  const { client, location } = run.destination;
  let id: string | undefined;
  await sendKnown(carriage, { ...headersOf(carriage), Tagging }, async (known) => {
    const command = new CreateMultipartUploadCommand({
      ...known,
      ...(!client.config.isCustomEndpoint && checksumInParts(source)),
      Bucket: location.bucket,
      Key: destinationKey,
    });
    command.middlewareStack.use(repeatHeaders(run.job.options.preserveMetadata ? source : {}));
    id = (await withS3CopyRetry(() => client.send(command))).UploadId;
  });
  if (!id) throw new Error(`S3 did not return a ${route === 'relay' ? 'relay ' : ''}multipart upload ID.`);
  // The part size is fixed here and noted with the upload, so that a later run cuts the object at
  // the same places even if the limits have changed by then.
  const { partSize } = planCopyParts(source.ContentLength!, limitsOf(run, route));
  const written = source.LastModified?.getTime();
  const upload: UploadOfParts = { id, key: destinationKey, eTag: source.ETag!, written, partSize, route };
  // If the step cannot be noted, a failure to drop the upload is swallowed, so that the first
  // error is the one that gets out.
  try {
    note({ s: 'upload', upload });
  } catch (error) {
    // Nobody would know of it later.
    await dropUpload(run.destination, upload).catch(() => {});
    throw error;
  }
  return { upload, parts: [] };
}

/** Sends several at once. Fails once none is under way any more, so that the upload can be gone on with or dropped. */
async function sendMissingParts(carriage: Carriage, { upload, parts }: BegunUpload): Promise<void> {
  const { run, source, note } = carriage;
  const known = new Set(parts.map(({ PartNumber }) => PartNumber));
  // The limit of 0 has even a small object cut into parts, and the noted part size makes a part
  // number stand for the same bytes in every run.
  const ranges = partRanges(source.ContentLength!, {
    singleCopyLimit: 0,
    smallest: upload.partSize,
    mostParts: 10_000,
  });
  // Part numbers start at 1. Of three ranges with parts 1 and 3 noted, only the second range is
  // left, as number 2.
  const missing = ranges
    .map((range, index) => ({ range, PartNumber: index + 1 }))
    .filter(({ PartNumber }) => !known.has(PartNumber));
  const send = upload.route === 'relay' ? relayPart : copyPart;
  // Errors are collected and not thrown inside a lane, as a throw could end the waiting while
  // other parts are still being sent. After the first one, parts whose turn comes later are
  // skipped.
  const failures: unknown[] = [];
  await inLanes(mostPartsAtOnce, missing, (part) =>
    sharedBy(run).partTurns.take(async () => {
      if (failures.length) return;
      try {
        run.signal.throwIfAborted();
        const sent = { ...(await send(carriage, upload, part)), PartNumber: part.PartNumber };
        // Noted before it joins `parts`: if noting fails, the part counts as failed.
        note({ s: 'part', part: sent });
        parts.push(sent);
      } catch (error) {
        failures.push(error);
      }
    }),
  );
  if (failures.length) throw failures[0];
}

interface MissingPart {
  PartNumber: number;
  /**
   * In the form of an HTTP range, such as bytes=0-67108863, with both ends included.
   */
  range: string;
}

async function copyPart(
  carriage: Carriage,
  upload: UploadOfParts,
  { range, PartNumber }: MissingPart,
): Promise<CompletedPart> {
  const { client, location } = carriage.run.destination;
  const { CopyPartResult } = await withS3CopyRetry(() =>
    client.send(
      new UploadPartCopyCommand({
        ...copiedFrom(carriage),
        Bucket: location.bucket,
        Key: upload.key,
        UploadId: upload.id,
        PartNumber,
        CopySourceRange: range,
      }),
    ),
  );
  if (!CopyPartResult?.ETag) throw new Error(`S3 did not return an ETag for copied part ${PartNumber}.`);
  // The ETag and any checksums are needed again for joining; the date is no field of a completed
  // part.
  const { LastModified: _, ...part } = CopyPartResult;
  return part;
}

async function relayPart(
  carriage: Carriage,
  upload: UploadOfParts,
  { range, PartNumber }: MissingPart,
): Promise<CompletedPart> {
  const { source, run } = carriage;
  const { client, location } = run.destination;
  // For bytes=67108864-134217727 the length below is 134217727 - 67108864 + 1 = 67108864, as the
  // last byte belongs to the part.
  const [first, last] = range.match(/\d+/g)!.map(Number) as [number, number];
  const commandFor = (Body: Readable) =>
    new UploadPartCommand({
      ...(!client.config.isCustomEndpoint && {
        ChecksumAlgorithm: checksumInParts(source).ChecksumAlgorithm,
      }),
      Bucket: location.bucket,
      Key: upload.key,
      UploadId: upload.id,
      PartNumber,
      Body,
      ContentLength: last - first + 1,
    });
  const eTag = await relayPastClients(carriage, range, commandFor);
  if (eTag) return { ETag: eTag };
  // The way past the clients gave no ETag, so the part is sent from the start through them. A
  // stream can be read only once, hence functions that open the source and build the command anew.
  const sent = await withS3CopyRetry(() =>
    sendStreamed(client, () => openSource(carriage, range), commandFor),
  );
  if (!sent.ETag) throw new Error(`S3 did not return an ETag for relayed part ${PartNumber}.`);
  // Keeps fields such as ChecksumCRC32, which must be named again when the parts are joined, but
  // not ChecksumType, which a completed part does not have.
  const checksums = Object.entries(sent).filter(([name, value]) => /^Checksum(?!Type)/.test(name) && value);
  return { ETag: sent.ETag, ...Object.fromEntries(checksums) };
}

async function joinParts(carriage: Carriage, { upload, parts }: BegunUpload): Promise<void> {
  const { run, key, versionId, source } = carriage;
  const { client, location } = run.destination;
  // Such a server may have copied parts of different objects.
  if (client.config.isCustomEndpoint && !isAsFound(source, await lookAt(run.source, key, versionId)))
    throw sourceChanged();
  // S3 wants the parts in ascending order, but they were added in the order in which they arrived.
  const Parts = parts.toSorted((one, other) => one.PartNumber! - other.PartNumber!);
  const join = (condition: object) => {
    const command = new CompleteMultipartUploadCommand({
      ...condition,
      Bucket: location.bucket,
      Key: upload.key,
      UploadId: upload.id,
      MultipartUpload: { Parts },
    });
    command.middlewareStack.use(lookBeforeRepeating(() => checkDestination(carriage)));
    return client.send(command);
  };
  // Sending the parts may have taken long since the destination was looked at, so servers that may
  // overlook the condition are checked before the first attempt too, not just before a repeated
  // one.
  await commit(carriage, join, { isLookedAt: false });
}
