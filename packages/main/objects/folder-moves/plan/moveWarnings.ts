/*
 * Turns the counts of a folder and the settings of its bucket into the messages shown before a
 * move. Each check looks at the finished numbers and adds at most one warning, so several can
 * apply at once. The order of the checks is the order of the result, and tests compare it. Only an
 * empty folder blocks the move here; the rest informs.
 */
import type { PrefixMoveWarning } from '@corvane/bridge/objects/folderMovePlan.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { inThousands as count } from '../../../text/inThousands.ts';
import type { CountedFolder } from './countFolder.ts';
import type { BucketProtection } from './readProtection.ts';

interface ReviewedMove extends BucketProtection, CountedFolder {
  source: string;
}

/** What the user has to know before a folder is moved. */
export function moveWarnings(move: ReviewedMove): PrefixMoveWarning[] {
  const { source, tally, exact, areConflictsExact, versioning, objectLock } = move;
  const warnings: PrefixMoveWarning[] = [];
  const warn = (severity: PrefixMoveWarning['severity'], id: string, message: string) =>
    void warnings.push({ id, severity, message });

  if (tally.objects === 0) warn('blocking', 'empty', 'No objects were found under this folder.');
  // Not exact means that objects were left after the cap, or that the listing broke off without a
  // token to go on with.
  if (!exact) {
    const message = `The review stopped after ${count(tally.objects)} objects. Counts, bytes and cost are lower bounds; the move itself processes every object.`;
    warn('warning', 'capped', message);
  }
  if (tally.archived > 0) {
    const message = `${count(tally.archived)} object(s) are in Glacier Flexible Retrieval or Deep Archive. S3 cannot copy them until they are restored, so they will stay in the source folder and be listed as failures.`;
    warn('warning', 'archived', message);
  }
  // A listing names the storage class but not the access tier within it, so this can only say
  // "may".
  if (tally.intelligentTiering > 0) {
    const message = `${count(tally.intelligentTiering)} Intelligent-Tiering object(s) may sit in an archive access tier; those cannot be copied until restored.`;
    warn('info', 'intelligent-tiering', message);
  }
  // An object can count here and as archived, too: the tally checks size and storage class
  // independently.
  if (tally.largeObjects > 0) {
    const message = `${count(tally.largeObjects)} object(s) are 5 GB or larger and use multipart copy (${count(tally.copyParts)} part requests). Tags are copied; other copy behaviour matches a single copy.`;
    warn('info', 'large-objects', message);
  }
  // "Off" needs no words, and "Unknown" has a message of its own below.
  if (versioning === 'Enabled' || versioning === 'Suspended') {
    const message = `Versioning is ${versioning.toLowerCase()}. Deleting the originals adds delete markers; the old versions stay in the bucket and are still billed until a lifecycle rule or a permanent delete removes them.`;
    warn('warning', 'versioning', message);
  }
  if (objectLock === 'Enabled') {
    const message =
      "Object Lock is enabled. Locked versions cannot be removed, so the originals stay as noncurrent versions. Copies get the bucket's default retention, not the source object's retention or legal hold.";
    warn('warning', 'object-lock', message);
  }
  // One message serves both settings. If just one is unknown, the warning about the other still
  // appears above.
  if (versioning === 'Unknown' || objectLock === 'Unknown') {
    const message =
      'Versioning or Object Lock settings could not be read with this profile; review them in Bucket settings.';
    warn('info', 'settings-unknown', message);
  }
  // The tally puts an object into at most one of tooLong, nested and conflicts, checked in that
  // order, so these three numbers never overlap. The "+" marks a lower bound, when not all keys at
  // the destination were compared.
  if (tally.conflicts > 0) {
    const conflicts = `${count(tally.conflicts)}${areConflictsExact ? '' : '+'}`;
    const message = `${conflicts} destination key(s) already exist. They are never overwritten: identical copies are accepted and the source is removed; different objects stay in place and the source is kept.`;
    warn('warning', 'conflicts', message);
  }
  // Moving "backup/" to the top of the bucket turns "backup/backup/x" into "backup/x", which is in
  // the moved folder again.
  if (tally.nested > 0) {
    const message = `${count(tally.nested)} object(s) would land back inside ${visibleName(source)} (it contains a sub-folder with the same path as the destination). Those objects stay in place; move them in a separate step.`;
    warn('warning', 'nested-destination', message);
  }
  if (tally.tooLong > 0) {
    const message = `${count(tally.tooLong)} destination key(s) would exceed S3's 1,024-byte limit; those objects stay in place.`;
    warn('warning', 'key-length', message);
  }
  return warnings;
}
