import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import { headObject, type ObjectHead } from '../../s3/findObject.ts';
import { hasOwnVersion } from '../../s3/versioning.ts';
import { inThousands } from '../../text/inThousands.ts';
import { carryOver } from '../object/carryOver.ts';
import { findPlace } from '../object/findPlace.ts';
import { lookAt } from '../object/lookAt.ts';
import { isLeftAlone } from '../object/transferObject.ts';
import { dropUploads } from '../object/uploads.ts';
import type { ListedVersion, NoteStep, TransferItem, TransferStep } from '../transferItem.ts';
import { hasToken, transferToken } from '../transferMark.ts';
import { isLastStep, removesOriginals, type TransferRun } from '../transferRun.ts';
import { carryDeletion } from './carryDeletion.ts';
import { findOwnEnd } from './ownEnd.ts';

/** Transfers all versions and deletions of a key in their order. One that fails holds back the later ones of that key. */
export async function transferHistory(run: TransferRun, item: TransferItem, note: NoteStep): Promise<void> {
  const { key, prior = [] } = item;
  const { destinationKey, found: foundFirst } = await findPlace(run, item);
  const rest = waitingVersions(run, item, note);
  const isListed = ({ v }: TransferStep) => item.versions?.some(({ versionId }) => versionId === v);
  await dropUploads(run.destination, { key, prior: prior.filter((step) => !isListed(step)) }, note);
  if (!rest[0]) return;
  const skip = ({ versionId }: ListedVersion) => note({ k: key, v: versionId, s: 'skipped' });

  let end = await findOwnEnd(run, destinationKey, item, rest[0]);
  let found: ObjectHead | undefined;
  if (!end) {
    // Of this job there is nothing yet that a deletion could be meant for.
    for (; rest[0]?.isDeletion; rest.shift()) skip(rest[0]);
    if (!rest[0]) return;
    found = foundFirst;
    if (found && (await isHistoryLeftAlone(run, item, rest, found))) {
      await dropUploads(run.destination, item, note);
      return rest.forEach(skip);
    }
  }
  for (const [index, version] of rest.entries()) {
    run.signal.throwIfAborted();
    const piece = { key, versionId: version.versionId, destinationKey, prior };
    try {
      // A migration may not have been allowed to turn versioning on.
      if (end?.copy && !hasOwnVersion(end.copy)) throw wouldReplace();
      if (version.isDeletion && end) end = await carryDeletion(run, piece, end, note);
      else {
        if (end) found = end.deletions ? undefined : end.copy;
        const source = await lookAt(run.source, key, version.versionId);
        end = { copy: await carryOver(run, { ...piece, source, found }, note), deletions: 0 };
      }
    } catch (error) {
      run.signal.throwIfAborted();
      throw withVersion(error, version, rest.length - index - 1);
    }
  }
}

/** What earlier runs have not dealt with, oldest first. */
function waitingVersions(
  { job }: TransferRun,
  { key, versions = [], prior = [] }: TransferItem,
  note: NoteStep,
): ListedVersion[] {
  const isMove = removesOriginals(job);
  const done = new Set(prior.filter((step) => isLastStep(job, step)).map(({ v }) => v));
  const listed = new Set(versions.map(({ versionId }) => versionId));
  for (const { v, s } of prior) {
    // Its deletion has gone through, and only the answer was lost.
    if (isMove && s === 'copied' && v && !done.has(v) && !listed.has(v)) note({ k: key, v, s: 'removed' });
  }
  return versions.filter(({ versionId }) => !done.has(versionId));
}

/** Whether the user does not want what somebody else has at the destination to be replaced: decided once for each key. */
async function isHistoryLeftAlone(
  run: TransferRun,
  item: TransferItem,
  versions: readonly ListedVersion[],
  found: ObjectHead,
): Promise<boolean> {
  if (hasToken(found, transferToken(run.job, item.key, versions[0]?.versionId))) return false;
  const { client, location } = run.source;
  const newest = versions.findLast(({ isDeletion }) => !isDeletion);
  const source = await withS3CopyRetry(() =>
    headObject(client, location.bucket, item.key, newest?.versionId),
  );
  return isLeftAlone(run, item, source, found);
}

/** Adds to a failure the version that it is about, and how many later changes wait for that. */
function withVersion(error: unknown, { versionId }: ListedVersion, later: number): unknown {
  if (!(error instanceof Error)) return error;
  const waiting =
    later && `, which holds back ${inThousands(later)} later ${later === 1 ? 'change' : 'changes'}`;
  return Object.assign(error, { message: `Version ${versionId}${waiting || ''}: ${messageOf(error)}` });
}

const wouldReplace = () =>
  codedError(
    'VersioningNotEnabled',
    'The destination keeps no versions: this one would take the place of the one before for good.',
  );
