/*
 * Describes a copy or move between two panes and words its review and, for a move, its question.
 * `Transfer` carries the selected files and folders along with both panes, so both functions work
 * from the same data. A copy marks its review as the only question.
 */
import type { ReviewedDestination } from '@corvane/bridge/cross-profile/transferJob.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import type { PaneState, SelectedItems } from '../paneState.ts';
import { addressOf } from '../places.ts';

/** What is to go where. */
export interface Transfer extends SelectedItems {
  operation: 'copy' | 'move';
  /**
   * The state of the pane that the items are taken from, with its listing; the sizes for the
   * review are looked up there.
   */
  source: PaneState;
  destination: PaneState;
  /** What a comparison has found where the files go. */
  reviewed: ReviewedDestination | undefined;
}

/** What a transfer costs and needs. */
export function reviewOfTransfer(transfer: Transfer): BillableOperationRequest {
  const { operation, source, destination, files, folders, reviewed } = transfer;
  const isMove = operation === 'move';
  // Only entries of the current listing have a size, so the bytes are the sum of these. What lies
  // inside a folder is not counted yet, which is why the details say that totals can increase.
  const listed = source.entries.filter(({ key }) => source.selected.has(key));
  // Folders count as one each: 2 files and 1 folder give "3 reviewed item(s)". The object count in
  // `usage` is also 3 when all three are listed, and never falls below the number of files.
  const total = formatCount(files.length + folders.length);
  return {
    operation: 's3-copy',
    resource: `${addressOf(source)} → ${addressOf(destination)}`,
    usage: {
      objectCount: Math.max(files.length, listed.length),
      bytes: listed.reduce((sum, { size }) => sum + size, 0),
    },
    permissions: ['s3:ListBucket', 's3:GetObject', 's3:PutObject', ...(isMove ? ['s3:DeleteObject'] : [])],
    details: [
      `${isMove ? 'Move' : 'Copy'} ${total} reviewed item(s).`,
      isMove
        ? 'Source keys are deleted only after the destination copy is verified.'
        : 'Source objects remain unchanged.',
      'Existing destination objects with the same key are overwritten by the copied object.',
      ...(reviewed ? ['Those that have changed since the comparison are left as they are.'] : []),
      folders.length > 0
        ? 'Folder totals can increase after recursive listing; the completion report shows the exact count.'
        : 'Each selected object maps to the same relative destination key.',
    ],
    // A move has a question of its own.
    ...(!isMove && { isOnlyQuestion: true }),
  };
}

/** Asked before a move. */
export function moveQuestion({ source, destination, files, folders }: Transfer) {
  const total = files.length + folders.length;
  // An empty prefix leaves the bare bucket with its slash. One item reads "Move 1 item from
  // photos/b/ → backup/?".
  const [from, to] = [source, destination].map(({ bucket, prefix }) => visibleName(`${bucket}/${prefix}`));
  return {
    title: 'Move selected items?',
    message: [
      `Move ${total} item${total === 1 ? '' : 's'} from ${from} → ${to}?`,
      '⚠ Existing files at the destination with the same name WILL BE OVERWRITTEN.',
      folders.length > 0
        ? 'Folder contents are moved item-by-item. Only items confirmed at the destination are deleted from the source. Items that fail to copy stay at the source.'
        : 'Each item is verified at the destination before its source is deleted. Items that fail to copy stay at the source.',
    ].join('\n\n'),
    details: [...folders, ...files].map(visibleName).join('\n'),
    confirmLabel: 'Move items',
  };
}
