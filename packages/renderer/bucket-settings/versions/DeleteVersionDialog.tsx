/*
 * Asks for confirmation before one entry of an object's history is deleted, and foretells the
 * effect on the object. A delete marker and a real version get different texts, since removing the
 * first can bring the object back while deleting the second loses data. The forecast is worked out
 * from the entry and the listed page it came from; the deletion itself is left to the caller's
 * confirm handler.
 */
import type { ObjectVersion, VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import { formatExactTime } from '../../text/formatDateTime.ts';
import { ConfirmDialog } from '../../ui/index.ts';
import { folderOf, ToolItems } from '../../window/index.ts';
import { hidesObject, isOnlyVersion, versionBefore } from './objectHistory.ts';

/** A version or a delete marker. */
export interface ListedEntry extends ObjectVersion {
  isDeleteMarker?: boolean;
}

interface Props {
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  bucketName: string;
  entry: ListedEntry;
  /** Where it is listed with its neighbours. */
  page: VersionPage;
  isPending: boolean;
  onConfirm: () => void;
}

/** Asks before a version is deleted for good or a delete marker removed, and says what becomes of the object. */
export function DeleteVersionDialog({ bucketName, entry, page, isOpen, ...dialog }: Props) {
  // An entry may come without a key; the empty text keeps the slicing of the display name from
  // failing.
  const { key = '', isDeleteMarker } = entry;
  const texts = isDeleteMarker
    ? {
        title: 'Remove delete marker?',
        description: describeReturn(page, entry),
        confirmLabel: 'Remove marker',
        pendingLabel: 'Removing...',
      }
    : {
        title: 'Permanently delete this version?',
        description: `The version${dateOf(entry.lastModified)} cannot be recovered. ${describeObject(page, entry)}`,
        confirmLabel: 'Delete version',
        pendingLabel: 'Deleting...',
      };
  return (
    <ConfirmDialog open={isOpen} {...texts} {...dialog}>
      <ToolItems
        label={isDeleteMarker ? 'Deleted object' : 'To be deleted'}
        bucketName={bucketName}
        items={[{ key, displayName: key.slice(folderOf(key).length), isFolder: false }]}
      />
    </ConfirmDialog>
  );
}

function describeReturn(page: VersionPage, marker: ListedEntry): string {
  // Asked first, because being the latest entry is not enough: a latest marker with nothing right
  // before it leaves the object deleted.
  if (hidesObject(page, marker))
    return 'Removing the delete marker un-deletes this object — its previous version becomes current again.';
  return marker.isLatest
    ? 'The object stays deleted, as there is no version right before it.'
    : 'The object stays as it is, as this is not its latest entry.';
}

function describeObject(page: VersionPage, version: ListedEntry): string {
  // Has to come before the check for the latest, or the loss of a sole version that is also the
  // latest would be told as a return to something earlier.
  if (isOnlyVersion(page, version)) return 'There is no other one, so the object is lost with it.';
  if (!version.isLatest) return 'The other versions of the object are not affected.';
  // Where no earlier version is found in the page, the sentence promises no date.
  const before = versionBefore(page, version);
  return before
    ? `The object becomes its earlier version${dateOf(before.lastModified)} again.`
    : 'The object becomes what it was before.';
}

/**
 * Brings its own leading blank, so that without a date the sentence closes up: "The version cannot
 * be recovered."
 */
const dateOf = (moment: string | undefined) => (moment ? ` of ${formatExactTime(moment)}` : '');
