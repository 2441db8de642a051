/*
 * Takes one object, or one version of it, through a transfer that an earlier run may have left at
 * any point. It settles whether the copy is already there, writes it if not, checks it, adds what
 * the copying left out, and only then deletes the original of a move. The steps noted for this
 * version and the token on the object at the destination tell how far that earlier run came. The
 * `Carriage` built here goes to the later steps, so that they work with the same source, token and
 * find at the destination.
 */
import { codedError } from '../../errors/codedError.ts';
import { incompleteCopy, withAdvice } from '../../s3/copying/copyErrors.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { isObjectArchived } from '../../s3/restoreHeader.ts';
import { hasOwnVersion, keepNullVersion } from '../../s3/versioning.ts';
import type { NoteStep } from '../transferItem.ts';
import { hasToken, isCommitted, transferToken } from '../transferMark.ts';
import { removesOriginals, type TransferRun } from '../transferRun.ts';
import type { Carriage, Piece } from './carriage.ts';
import { completeCopy, readWantedTags } from './completeCopy.ts';
import { lookAt } from './lookAt.ts';
import { refuseItself, removeTransferred } from './removeOriginal.ts';
import { sharedBy } from './sharedByRun.ts';
import { dropUploads } from './uploads.ts';
import { requireCopy } from './verify.ts';
import { writeCopy } from './writeCopy.ts';

export type { Piece } from './carriage.ts';

/**
 * Copies an object to its place unless it has arrived there before, looks whether it is whole, and deletes the original where it
 * is to move. Answers what is at the destination then.
 */
export async function carryOver(
  run: TransferRun,
  piece: Piece,
  noteStep: NoteStep,
): Promise<ObjectHead | undefined> {
  const { key, versionId, source, found } = piece;
  // Steps of other versions of the key may be in the same list. For an object without a version
  // ID, those with an undefined `v` are kept.
  const prior = piece.prior.filter(({ v }) => v === versionId);
  const isMove = removesOriginals(run.job);
  const token = transferToken(run.job, key, versionId);
  const note: Carriage['note'] = (step) => noteStep({ k: key, v: versionId, ...step });
  const hasArrived = prior.some(({ s }) => s === 'copied');

  if (!source) {
    // An unfinished upload cannot be gone on with once its source is gone, so it is dropped first,
    // even if this then ends in an error.
    await dropUploads(run.destination, { key, prior }, noteStep);
    // Its deletion has gone through, and only the answer was lost.
    if (!hasArrived && !hasToken(found, token)) throw isGone();
    if (!hasArrived) note({ s: 'copied', z: found?.ContentLength });
    if (isMove) note({ s: 'removed' });
    return found;
  }
  requireFacts(source, found);

  let tags: ReturnType<Carriage['tags']> | undefined;
  // Keeps the promise and not its result, so the tags are asked for once, even if two steps want
  // them at the same moment. A failure is kept in the same way.
  const readTags = () => (tags ??= readWantedTags(run, key, versionId));
  const carriage: Carriage = { ...piece, run, source, token, prior, tags: readTags, note };
  let [copy, original]: (ObjectHead | undefined)[] = [found, source];
  // Decides whether `completeCopy` still has to carry annotations. A copy that bears the token but
  // was never noted as 'copied' is not taken for whole: the earlier run may have ended between
  // writing and completing it.
  let isWhole = hasArrived;
  if (!isCommitted(found, token, source)) {
    if (isObjectArchived(source)) throw withAdvice({ Code: 'InvalidObjectState' });
    refuseHiddenMetadata(carriage);
    await keepOlderVersion(carriage);
    isWhole = await writeCopy(carriage);
    // The looks from before the write show neither what the copy has become nor whether the
    // original was changed in the meantime. A plain copy deletes nothing, so it does without the
    // second look at the source.
    [copy, original] = await Promise.all([
      lookAt(run.destination, piece.destinationKey),
      isMove ? lookAt(run.source, key, versionId) : source,
      // They are compared with those of the copy.
      run.destination.client.config.isCustomEndpoint && readTags(),
    ]);
  }
  requireCopy(carriage, copy);
  if (isMove) refuseItself(original, token);
  await completeCopy(carriage, copy, isWhole);
  if (!hasArrived) note({ s: 'copied', z: source.ContentLength });
  if (!isMove) return copy;
  // Comes last: a failure in any check above leaves the original where it is.
  await removeTransferred(carriage, original);
  if (!versionId)
    run.onMoved?.({
      from: { bucketName: run.source.location.bucket, key, eTag: source.ETag },
      to: {
        bucketName: run.destination.location.bucket,
        key: piece.destinationKey,
        eTag: copy.ETag,
        versionId: copy.VersionId,
      },
    });
  return copy;
}

const isGone = () => codedError('NoSuchKey', 'The object is not at the source any more.');

/** Without a size, an object would arrive as an empty one. */
function requireFacts(source: ObjectHead, found: ObjectHead | undefined): void {
  if (source.ContentLength === undefined) throw new Error('S3 did not return a valid object size.');
  // The ETag also tells later whether an unfinished upload was begun from this same object.
  if (!source.ETag)
    throw new Error('S3 did not return an ETag for the source object; safe transfer resume is unavailable.');
  if (found && !found.ETag)
    throw new Error(
      'S3 did not return an ETag for the destination object; conditional overwrite is unavailable.',
    );
}

/** S3 tells of some metadata only how much there is. */
function refuseHiddenMetadata({ run, source }: Carriage): void {
  // A move would lose this metadata together with the original, so it fails. A plain copy leaves
  // the original in place, so a warning will do.
  if (!source.MissingMeta || !run.job.options.preserveMetadata) return;
  if (removesOriginals(run.job)) throw incompleteCopy('metadata that S3 does not show');
  run.warn('Some objects have metadata that S3 does not show: they arrive without.');
}

/** Fails where a copy would replace an older version for good, and not just what was found. */
async function keepOlderVersion({ run, destinationKey, found }: Carriage): Promise<void> {
  const { client, location } = run.destination;
  // What was found without a version ID of its own is just what is to be replaced. Otherwise,
  // while versioning is suspended, S3 writes the new object as the null version, and an older null
  // version would be gone.
  if (found && !hasOwnVersion(found)) return;
  if (!(await sharedBy(run).isDestinationSuspended(client, location.bucket))) return;
  await withS3CopyRetry(() => keepNullVersion(client, { bucketName: location.bucket, key: destinationKey }));
}
