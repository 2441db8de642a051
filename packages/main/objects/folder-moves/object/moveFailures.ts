/*
 * Builds the errors that tell a user why an object was not moved. Each entry is a function, so
 * that an error is made only when it is needed and can carry the key or status at hand. Several
 * entries share a code, such as DestinationExists or SourceChanged, and only the message says at
 * which point the move stopped and what was kept.
 */
import { codedError } from '../../../errors/codedError.ts';
import type { ObjectHead } from '../../../s3/findObject.ts';

/** Why an object stays in its folder, for the user. */
export const moveFailures = {
  // Chosen when the new key still begins with the source prefix: moving old/ to the root turns
  // old/old/a into old/a.
  nested: (destinationKey: string) =>
    codedError(
      'NestedDestination',
      `The destination ${destinationKey} is inside the folder being moved; the object was kept. Move it in a separate step.`,
    ),
  keyTooLong: () => codedError('KeyTooLong', 'The destination key would exceed 1,024 bytes.'),
  // S3 reports ArchiveStatus for the archive tiers of Intelligent-Tiering, where the storage class
  // alone would not name the archive. For GLACIER the class itself is shown.
  archived: ({ ArchiveStatus, StorageClass }: ObjectHead) =>
    codedError('ArchivedObject', `Archived in ${ArchiveStatus ?? StorageClass}; restore it before moving.`),
  isTaken: () =>
    codedError(
      'DestinationExists',
      'A different object already exists at the destination; it was not overwritten and the source was kept.',
    ),
  isTakenByTwin: () =>
    codedError(
      'DestinationExists',
      'An object with the same content already exists at the destination, but its metadata, tags or access rights may be others; it was not overwritten and the source was kept.',
    ),
  isItself: () =>
    codedError(
      'DestinationExists',
      'The server takes the new name for that of the same object; it was left as it is.',
    ),
  isTakenNow: () =>
    codedError(
      'DestinationExists',
      'A different object now exists at the destination; it was not overwritten or deleted, and the source was kept.',
    ),
  copyMissing: () =>
    codedError('VerificationFailed', 'S3 accepted the copy but the destination object is missing.'),
  copyDiffers: () =>
    codedError(
      'VerificationFailed',
      'The copy did not match the source (size or checksum); both objects were kept for review.',
    ),
  // Thrown when the original is no longer what was copied, or when the incomplete copy could not
  // be removed. Where the removal succeeds, incompleteCopy is thrown instead.
  copyLacks: (lacks: string) =>
    codedError(
      'IncompleteCopy',
      `The object was copied without ${lacks}; both objects were kept for review.`,
    ),
  copyChanged: () =>
    codedError(
      'CopyChanged',
      'The copy at the destination has been changed since it was made; both objects were kept for review.',
    ),
  detailsDiffer: () =>
    codedError(
      'DetailsDiffer',
      'The copy no longer has the same metadata, tags or access rights as the source; both objects were kept for review.',
    ),
  changedBeforeCopy: () =>
    codedError('SourceChanged', 'The source changed before it could be copied; it was kept.'),
  changedDuringCopy: () =>
    codedError(
      'SourceChanged',
      'The source changed while it was being copied; both objects were kept for review.',
    ),
  // Comes after the verified step is noted, so the next run starts from that step.
  changedAfterCopy: () =>
    codedError('SourceChanged', 'The source changed after it was copied; both objects were kept for review.'),
  noETag: () =>
    codedError(
      'MissingETag',
      'The source has no usable ETag; both objects were kept because deletion cannot be conditioned on the verified copy.',
    ),
};
