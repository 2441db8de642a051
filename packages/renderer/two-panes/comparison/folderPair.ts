import type { FolderPair } from '@corvane/bridge/two-panes/localSync.ts';
import type { PaneState, TwoPanes } from '../paneState.ts';

/** The pane of this computer and that of a bucket, where there is one of each. */
export function localAndBucket({ left, right }: TwoPanes): [local: PaneState, bucket: PaneState] {
  return left.kind === 'local' ? [left, right] : [right, left];
}

/** How they are sent: the left pane is always the source. */
export function folderPairOf(panes: TwoPanes): FolderPair {
  const [{ localPath }, { bucket, prefix }] = localAndBucket(panes);
  return { localPath, bucket, prefix, localIsSource: panes.left.kind === 'local' };
}
