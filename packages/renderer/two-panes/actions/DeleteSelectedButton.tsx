import type { Side, TwoPanes } from '../paneState.ts';

/** Deletes what is selected in a pane of a bucket. */
export function DeleteSelectedButton(_props: { panes: TwoPanes; side: Side }) {
  return null;
}
