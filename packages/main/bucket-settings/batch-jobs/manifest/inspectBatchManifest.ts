/*
 * Checks that a job's manifest still is the expected one, and sums up what it lists. HeadObject
 * comes first: its ETag must match the one in the job, and its length decides how much is read.
 * GetObject then fetches that same content, and the text goes to the reader for its format. A CSV
 * list gives a count or an estimate, an inventory just its files.
 */
import { GetObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import {
  type BatchManifest,
  type BatchManifestSummary,
  INVENTORY_MANIFEST_FORMAT,
} from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { codedError } from '../../../errors/codedError.ts';
import { bareETag } from '../../../s3/eTags.ts';
import { headObject } from '../../../s3/findObject.ts';
import { parseObjectArn } from '../review/jobArns.ts';
import { countCsvManifestRows } from './csvManifest.ts';
import { readInventoryManifest } from './inventoryManifest.ts';

/** How much of a manifest is read at most: 1 MiB. */
const MANIFEST_SAMPLE_BYTES = 2 ** 20;

/**
 * Looks at the list of a job's objects, however long it is, by two requests for 1 MiB at most. Fails when the list is not the
 * one that the job is for.
 */
export async function inspectBatchManifest(
  client: () => S3Client,
  { spec: { format }, location }: BatchManifest,
): Promise<BatchManifestSummary> {
  const place = parseObjectArn(location.objectArn);
  if (!place) throw new Error('Manifest must be an S3 object ARN');
  const { bucket, key } = place;
  const { ETag, ContentLength: sizeBytes = 0 } = await headObject(client(), bucket, key);
  const eTag = bareETag(ETag);
  const expected = bareETag(location.eTag.trim());
  // An answer without an ETag is refused as well, since nothing would tie the content to the job.
  if (!ETag || eTag !== expected) throw manifestMismatch(eTag, expected);

  const isInventory = format === INVENTORY_MANIFEST_FORMAT;
  const isTruncated = sizeBytes > MANIFEST_SAMPLE_BYTES;
  // A manifest.json that is cut off can't be parsed, so it has to fit; a CSV can do without its
  // end.
  if (isInventory && isTruncated) {
    throw new Error(
      'The S3 Inventory manifest.json is larger than expected; check that the ARN points to manifest.json.',
    );
  }
  // IfMatch holds this read to the ETag just checked: if the manifest was replaced in between, S3
  // answers 412 and nothing is counted.
  const { Body } = await client().send(
    new GetObjectCommand({
      Bucket: bucket,
      Key: key,
      IfMatch: ETag,
      ...(isTruncated && { Range: `bytes=0-${MANIFEST_SAMPLE_BYTES - 1}` }),
    }),
  );
  const text = (await Body?.transformToString()) ?? '';

  const known = { format, bucket, key, eTag, sizeBytes };
  if (isInventory)
    return { ...known, objects: null, objectsEstimated: false, ...readInventoryManifest(text) };
  const { rows, bytesCounted, sampleKeys, sourceBucket } = countCsvManifestRows(text, isTruncated);
  // Without one whole row, the division below would be 0 / 0, which is NaN; the count stays 0
  // then.
  const isExtrapolated = isTruncated && bytesCounted > 0;
  const objects = isExtrapolated ? Math.round((rows / bytesCounted) * sizeBytes) : rows;
  return { ...known, objects, objectsEstimated: isTruncated, sampleKeys, sourceBucket };
}

function manifestMismatch(currentETag: string, expected: string): Error {
  const message = `The manifest's current ETag is ${currentETag || 'unknown'}, not ${expected}. The job would lock a different object list; update the ETag (or the manifest) and review again.`;
  return Object.assign(codedError('ManifestETagMismatch', message), { currentETag });
}
