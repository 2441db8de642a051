import type { FolderPair } from '@corvane/bridge/two-panes/localSync.ts';
import type { PaneState, Side, TwoPanes } from '../paneState.ts';

/** The pane of this computer and that of a bucket, where there is one of each. */
export function localAndBucket({ left, right }: Pick<TwoPanes, Side>): [local: PaneState, bucket: PaneState] {
  return left.kind === 'local' ? [left, right] : [right, left];
}

/** How they are sent: the left pane is always the source. */
export function folderPairOf(panes: Pick<TwoPanes, Side>): FolderPair {
  const [{ localPath }, { bucket, prefix }] = localAndBucket(panes);
  return { localPath, bucket, prefix, localIsSource: panes.left.kind === 'local' };
}
