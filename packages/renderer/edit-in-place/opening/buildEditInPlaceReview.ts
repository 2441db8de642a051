/*
 * Turns what is known about an S3 object into the request that is put before the user ahead of
 * opening it for editing. The object's size, storage class and versioning status choose the
 * sentences, and a size or status that is not known gets a more general wording instead of an
 * error. The details run from the download over what a save does and costs to the check for
 * conflicts, and the note on minimum storage joins them just for classes that have one.
 */
import { determineUploadConcurrency } from '@corvane/bridge/transfers/uploadConcurrency.ts';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { inLargestUnit } from '../../text/formatNumbers.ts';

/** An object that is to be edited, as far as it is known. */
export interface EditedObject {
  bucket: string;
  key: string;
  /**
   * Undefined where the size is not known. Zero is a known size and takes the path of a single
   * PUT, which is why the code compares with undefined instead of testing for truth.
   */
  size?: number | undefined;
  storageClass?: string | undefined;
  versioning?: 'Enabled' | 'Suspended' | 'Disabled' | undefined;
}

/** Larger files are sent in parts. */
const LARGEST_SINGLE_PUT = 5 * 1024 ** 2;

/** For how many days S3 bills an object at least. */
const minimumStorage = new Map([
  ['STANDARD_IA', { name: 'Standard-IA', days: 30 }],
  ['ONEZONE_IA', { name: 'One Zone-IA', days: 30 }],
  ['GLACIER_IR', { name: 'Glacier Instant Retrieval', days: 90 }],
]);

/** What editing an object costs and needs, and what each save does to it. */
export function buildEditInPlaceReview(object: EditedObject): BillableOperationRequest {
  const { bucket, key, size, storageClass, versioning } = object;
  const resource = `s3://${bucket}/${key}`;
  return {
    operation: 's3-download',
    resource,
    usage: { objectCount: 1, bytes: size, storageClass },
    permissions: ['s3:GetObject', 's3:GetObjectTagging', 's3:GetObjectAcl', 's3:PutObject'],
    details: [
      size === undefined
        ? 'Downloads the object to a private folder on this computer and opens it in your default app (size is resolved by S3).'
        : `Downloads ${formatEditSize(size)} to a private folder on this computer and opens it in your default app.`,
      `Every time you save the file locally it is uploaded and overwrites ${resource}.`,
      editSaveRequestNote(size),
      versioningNote(versioning),
      ...editSaveMinimumDurationNotes(object),
      "Before each save the object's ETag is checked; if someone else changed it, nothing is overwritten and you choose what to do.",
    ],
  };
}

function editSaveRequestNote(size: number | undefined): string {
  const reads = '3 reads (the conflict check, tags and access rights)';
  if (size === undefined)
    return `Each save makes ${reads} plus 1 PUT for files up to 5 MB, or a multipart upload above that (about one request per part plus 2).`;
  if (size <= LARGEST_SINGLE_PUT)
    return `Each save makes about 4 requests at this size: ${reads} and 1 PUT, plus the upload data.`;
  // The part size depends on the object's size, so the count has to be worked out from this call.
  // A last part that is not full still counts: 5 MiB + 1 byte in parts of 5 MiB gives 2 parts.
  const { partSize } = determineUploadConcurrency(size);
  const parts = Math.ceil(size / partSize);
  // The 5 is made of the 3 reads and the 2 requests that create and complete the upload. With 20
  // parts that gives 25 requests, 22 of them PUT-class.
  return `Each save makes about ${parts + 5} requests at this size: ${reads} and a multipart upload of ${parts} parts of ${formatEditSize(partSize)} (${parts + 2} PUT-class requests: create, ${parts} parts, complete), plus the upload data.`;
}

function versioningNote(versioning: EditedObject['versioning']): string {
  if (versioning === 'Enabled')
    return 'Versioning is on: each save creates a new version, so earlier versions stay recoverable (every kept version is billed as storage).';
  // Both 'Suspended' and 'Disabled' end here; a status that is undefined goes on to the wording
  // for the unknown.
  if (versioning)
    return 'This bucket is not versioned: each save replaces the object and the previous content cannot be recovered.';
  return 'Versioning status is unknown: if the bucket is not versioned, each save replaces the only copy.';
}

function editSaveMinimumDurationNotes({ storageClass = '', versioning }: EditedObject): string[] {
  // A class without an entry, such as STANDARD, yields an empty list, which adds no line when it
  // is spread into the details.
  const minimum = minimumStorage.get(storageClass);
  if (!minimum) return [];
  const { name, days } = minimum;
  return [
    versioning === 'Enabled'
      ? `${name}: every save creates a version billed for at least ${days} days of storage, even if you save again minutes later.`
      : `${name}: every save stores the file billed for at least ${days} days; replacing it sooner (your next save) still charges the rest of the ${days} days for the replaced copy.`,
  ];
}

/** A size as in "512 B", "5.0 MB" and "120 MB". */
function formatEditSize(bytes: number): string {
  const { amount, unit } = inLargestUnit(bytes, ['B', 'KB', 'MB', 'GB']);
  // Whole bytes and amounts from 10 up get no decimals, smaller ones get one: 5 MiB reads "5.0 MB"
  // and 100 MiB reads "100 MB".
  return `${amount.toFixed(unit === 'B' || amount >= 10 ? 0 : 1)} ${unit}`;
}
