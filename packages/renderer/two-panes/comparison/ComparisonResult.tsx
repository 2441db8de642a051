import type { TwoPanes } from '../paneState.ts';
import type { Comparison } from './useComparison.ts';

/** What was found, and what can be done about it. */
export function ComparisonResult(_props: { panes: TwoPanes; comparison: Comparison }) {
  return null;
}
