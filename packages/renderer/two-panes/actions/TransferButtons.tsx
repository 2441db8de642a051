import type { Comparison } from '../comparison/useComparison.ts';
import type { TwoPanes } from '../paneState.ts';

/** Copy and move what is selected in one pane to the other; between two buckets only. */
export function TransferButtons(_props: { panes: TwoPanes; comparison: Comparison }) {
  return null;
}
