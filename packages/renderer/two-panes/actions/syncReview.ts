/*
 * Words what the user sees before a sync between a local folder and a bucket: a review for both
 * modes, and a further question for a mirror. The counts come ready from `planNumbers`, while the
 * names to be deleted are read from the comparison itself.
 */
import type { FolderComparison, SyncMode } from '@corvane/bridge/two-panes/localSync.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { localAndBucket } from '../comparison/folderPair.ts';
import type { planNumbers } from '../comparison/planNumbers.ts';
import type { TwoPanes } from '../paneState.ts';
import { addressOf } from '../places.ts';

/** What a sync costs and needs. */
export function reviewOfSync(
  panes: TwoPanes,
  mode: SyncMode,
  { copies, overwrites, deletions, skips, bytes }: ReturnType<typeof planNumbers>,
): BillableOperationRequest {
  // The left pane is the source, so a local left pane means an upload. The two addresses keep
  // their order and only the arrow between them turns. The permissions follow the direction too: a
  // download only reads from the bucket.
  const isUpload = panes.left.kind === 'local';
  const isMirror = mode === 'mirror';
  return {
    operation: 's3-folder-sync',
    resource: localAndBucket(panes)
      .map(addressOf)
      .join(isUpload ? ' → ' : ' ← '),
    usage: { objectCount: copies + deletions, bytes },
    permissions: isUpload ? ['s3:PutObject', 's3:DeleteObject', 's3:GetObject'] : ['s3:GetObject'],
    details: [
      `${isMirror ? 'Mirror' : 'Update'}: ${formatCount(copies)} copy, ${formatCount(deletions)} delete, ${formatCount(skips)} preserved/skipped.`,
      'The reviewed plan expires after 15 minutes and source changes fail closed.',
      isMirror
        ? 'The source is authoritative; target-only data is deleted.'
        : 'Target-only, target-newer, and ambiguous conflicts are preserved.',
    ],
    // A mirror has a question of its own.
    ...(!isMirror && overwrites > 0 && { isOnlyQuestion: true }),
  };
}

/** Asked before a mirror: it names all that would be gone afterwards. */
export function mirrorQuestion(
  { right }: TwoPanes,
  found: FolderComparison,
  { copies, deletions }: ReturnType<typeof planNumbers>,
) {
  // Read from the mirror plan, whereas the counts are passed in. The caller has to give the
  // numbers of that same plan, or the question would name other files than it counts.
  const names = found.mirror.actions
    .filter(({ type }) => type === 'delete')
    .map(({ relativePath }) => visibleName(relativePath));
  // With nothing to delete, `names` is empty: the address is then led in by "Target:" and not "To
  // be deleted in", and the details are an empty text.
  const consequences = `${formatCount(copies)} file(s) will be copied or overwritten and ${formatCount(deletions)} target-only file(s) will be deleted. Changes made after review fail closed.`;
  return {
    title: 'Mirror target from source?',
    message: [
      'Apply the reviewed authoritative-source plan?',
      consequences,
      `${names.length > 0 ? 'To be deleted in' : 'Target:'} ${visibleName(addressOf(right))}`,
    ].join('\n\n'),
    details: names.join('\n'),
    confirmLabel: 'Mirror target',
  };
}
