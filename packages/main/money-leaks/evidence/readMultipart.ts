/*
 * Lists a bucket's unfinished multipart uploads, sets aside those this program still writes, and
 * measures the oldest abandoned ones by adding up their parts. Listing parts costs requests per
 * upload, so both the number of uploads measured and the pages per upload are limited. An upload
 * that was not measured stays in the result without a size.
 */
import { ListPartsCommand, type ListPartsCommandOutput, type MultipartUpload } from '@aws-sdk/client-s3';
import { hasCode, isOffline } from '../../errors/awsErrors.ts';
import { ownedUploadKey } from '../../s3/half-uploads/ownedUploads.ts';
import { listUploadPage } from '../../s3/listing/listByMarkers.ts';
import type { MultipartEvidence, UploadEvidence } from '../rules/evidence.ts';
import type { BucketReading } from './bucketReading.ts';
import { DAY_MS } from './days.ts';
import { isStop } from './requestGate.ts';
import { type BucketWorkItem, describeError } from './workItem.ts';

const MAX_UPLOADS_SIZED_PER_BUCKET = 20;
const MAX_PART_PAGES_PER_UPLOAD = 3;

/** Reads which uploads in parts are not finished, and how large the oldest of them are. */
export async function readMultipart(
  item: BucketWorkItem,
  reading: BucketReading,
): Promise<MultipartEvidence> {
  const { s3, getOwnedUploads, options } = reading;
  // Only one page of up to 1000 uploads is read; listTruncated tells that there are more.
  const { Uploads = [], IsTruncated = false } = await listUploadPage(s3, {
    Bucket: item.name,
    MaxUploads: 1000,
  });
  // If the owned uploads cannot be told, the scan goes on as if there were none, and ownedSkipped
  // is 0.
  const owned = await getOwnedUploads(item.name).catch(() => new Map<string, never>());
  const listed = Uploads.filter(({ Key, UploadId }) => Key && UploadId);
  const others = listed.filter(
    ({ Key = '', UploadId = '' }) => !owned.has(ownedUploadKey({ key: Key, uploadId: UploadId })),
  );
  const uploads = others.map((upload) => ({ upload, evidence: toEvidence(upload) }));

  const cutoff = item.input.nowMs - options.abandonedMultipartDays * DAY_MS;
  // An upload without a start time counts as infinitely new and is never taken for abandoned. This
  // is also what makes the non-null assertions in the sort hold. Oldest first matters, as only the
  // head of the list is measured.
  const abandoned = uploads
    .filter(({ evidence: { initiatedMs = Number.POSITIVE_INFINITY } }) => initiatedMs <= cutoff)
    .sort((one, other) => one.evidence.initiatedMs! - other.evidence.initiatedMs!);
  for (const { upload, evidence } of abandoned.slice(0, MAX_UPLOADS_SIZED_PER_BUCKET)) {
    // This changes the evidence object in place. The uploads list holds the same object, so the
    // size appears in the returned result.
    Object.assign(evidence, await readSize(item, upload, reading));
  }
  return {
    uploads: uploads.map(({ evidence }) => evidence),
    listTruncated: IsTruncated,
    ownedSkipped: listed.length - others.length,
  };
}

function toEvidence({ Key = '', Initiated, StorageClass }: MultipartUpload): UploadEvidence {
  const time = Initiated?.getTime();
  // An invalid date gives NaN, which is turned into undefined here; NaN would fail every
  // comparison with the cutoff.
  return { key: Key, initiatedMs: Number.isNaN(time) ? undefined : time, storageClass: StorageClass };
}

async function readSize(
  { name: Bucket, status }: BucketWorkItem,
  { Key, UploadId }: MultipartUpload,
  { s3 }: BucketReading,
): Promise<Partial<UploadEvidence>> {
  let bytes = 0;
  let page: ListPartsCommandOutput | undefined;
  try {
    for (let pages = 0; pages < MAX_PART_PAGES_PER_UPLOAD; pages++) {
      const PartNumberMarker = page?.NextPartNumberMarker;
      const list = new ListPartsCommand({ Bucket, Key, UploadId, MaxParts: 1000, PartNumberMarker });
      page = await s3.send(list);
      bytes += (page.Parts ?? []).reduce((sum, { Size = 0 }) => sum + Size, 0);
      if (!page.IsTruncated) return { bytes, partsTruncated: false };
    }
    // The page limit was reached with parts still unlisted, so bytes is a lower bound.
    return { bytes, partsTruncated: true };
  } catch (error) {
    // A stopped scan or a lost connection must end the reading of the bucket. Any other failure
    // concerns this one upload: it is noted, and the next upload is tried.
    if (isStop(error) || isOffline(error)) throw error;
    // It has ended meanwhile.
    if (hasCode(error, 'NoSuchUpload')) return { bytes: 0, partsTruncated: false };
    status.notes.push(describeError(error, 's3:ListMultipartUploadParts'));
    return { isUnreadable: true };
  }
}
