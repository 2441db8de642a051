/*
 * Builds the two texts that come before a deletion: the review of its cost and permissions, and
 * the question that has to be confirmed. Both are pure functions of the pane and its selection,
 * and word things differently once a folder is among the items.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { DELETE_BATCH_SIZE } from '../../objects/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { objectUri } from '../../text/s3Addresses.ts';
import type { PaneState, SelectedItems } from '../paneState.ts';
import { addressOf } from '../places.ts';

/** What a deletion costs and needs. */
export function reviewOfDeletion(pane: PaneState, { folders }: SelectedItems): BillableOperationRequest {
  // Counts a folder as one item, since its contents are not known yet. The requests are rounded
  // up, so one item more than a full batch makes two. Listing is a needed permission only with
  // folders, which are read before they are emptied.
  const { size } = pane.selected;
  const hasFolders = folders.length > 0;
  return {
    operation: 's3-object-mutation',
    resource: addressOf(pane),
    usage: { requestCount: Math.ceil(size / DELETE_BATCH_SIZE) },
    permissions: ['s3:DeleteObject', ...(hasFolders ? ['s3:ListBucket'] : [])],
    details: [
      `Deletes ${formatCount(size)} selected item(s).`,
      hasFolders
        ? 'Folder deletion recursively lists and deletes every contained key.'
        : 'Versioned buckets create delete markers unless a version is explicitly targeted.',
    ],
  };
}

/** Asked before a deletion. */
export function deletionQuestion({ bucket, selected }: PaneState, { files, folders }: SelectedItems) {
  // One item reads "1 file", three read "3 files"; with a folder among them it is "items" instead.
  const ending = selected.size === 1 ? '' : 's';
  return {
    title: 'Delete selected items?',
    message:
      folders.length > 0
        ? `Delete ${selected.size} item${ending} (including folders and all their contents)?`
        : `Delete ${selected.size} file${ending}?`,
    // The other pane may have the same names, and reviewed changes are not listed in either.
    details: [...folders, ...files]
      .map((key) => visibleName(objectUri({ bucketName: bucket, key })))
      .join('\n'),
    confirmLabel: 'Delete items',
  };
}
