/*
 * Puts one pane together: the choice of its place, the path, the content, and a footer with the
 * count and the delete button. It holds no state of its own; the parts share the one pane object,
 * so a move made in one of them shows in the others.
 */
import { DeleteSelectedButton } from '../actions/DeleteSelectedButton.tsx';
import type { TwoPanes } from '../paneState.ts';
import { PaneBreadcrumbs } from './PaneBreadcrumbs.tsx';
import { PaneContent } from './PaneContent.tsx';
import { PaneCount } from './PaneCount.tsx';
import { PanePlace } from './PanePlace.tsx';
import type { Buckets } from './useBuckets.ts';
import type { Pane } from './usePane.ts';

interface Props {
  pane: Pane;
  panes: TwoPanes;
  buckets: Buckets;
}

/** One place with what is in it: chooses another one, goes through its folders, and selects. */
export function PaneBrowser({ pane, panes, buckets }: Props) {
  // The delete button gets both panes and the side instead of the pane object, because it acts
  // through what the panes share.
  const { side } = pane;
  return (
    <section
      aria-label={`${side} pane`}
      className="flex min-h-0 min-w-0 flex-1 flex-col overflow-hidden rounded-lg border border-line-strong bg-surface"
    >
      <PanePlace pane={pane} panes={panes} buckets={buckets} />
      <PaneBreadcrumbs pane={pane} />
      <PaneContent pane={pane} buckets={buckets} />
      <footer className="flex h-9 shrink-0 items-center gap-2 border-line border-t pr-1 pl-3 text-muted text-xs tabular-nums">
        <PaneCount pane={pane} />
        <DeleteSelectedButton panes={panes} side={side} />
      </footer>
    </section>
  );
}
