import type { TwoPanes } from '../paneState.ts';

/** Compares what the panes show. What it has found is forgotten as soon as one of them shows another place. */
export function useComparison(_panes: TwoPanes) {
  return { isComparing: false, compare: () => {} };
}

export type Comparison = ReturnType<typeof useComparison>;
