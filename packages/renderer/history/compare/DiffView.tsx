/*
 * Shows a finished comparison of two texts: a bar with the counts, the layout switch and the copy
 * button, then the rows, with notes when the result is approximate or cut short. The parent holds
 * the layout and does the copying. The bar follows `layout` at once while the rows follow a
 * deferred copy of it, so for a moment the switch can be ahead of what is drawn.
 */
import { MAX_CLIPBOARD_LENGTH } from '@corvane/bridge/app/clipboard.ts';
import { Copy } from 'lucide-react';
import { useDeferredValue } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, ModeSwitch } from '../../ui/index.ts';
import { DIFF_RENDER_ROW_LIMIT, type TextComparison } from './compareTexts.ts';
import { SideBySideDiff } from './SideBySideDiff.tsx';
import { UnifiedDiff } from './UnifiedDiff.tsx';

export type DiffLayout = 'split' | 'unified';

/**
 * The record type demands a label for each layout, so a new one cannot be left out of the switch
 * unnoticed.
 */
const layouts: Record<DiffLayout, string> = { split: 'Side by side', unified: 'Unified' };

interface Props {
  comparison: TextComparison;
  layout: DiffLayout;
  onLayoutChange: (layout: DiffLayout) => void;
  /** Copies the unified diff. */
  onCopy: () => void;
}

/** The differences between two texts. */
export function DiffView({ comparison, layout, onLayoutChange, onCopy }: Props) {
  const { stats, unified, split, hunks } = comparison;
  const { added, removed, approximate } = stats;
  // With nothing added and nothing removed, the rows and the note about cut rows are left out and
  // the bar says so.
  const hasDifferences = added + removed > 0;
  // Thousands of rows are drawn bit by bit, while the window can be used.
  const drawnLayout = useDeferredValue<DiffLayout | null>(layout, null);
  // The layouts count rows differently: a removed and an added line can share one row side by
  // side, but take two in the unified diff. The note therefore uses the chosen layout's count, and
  // appears only above the limit, not at it.
  const { count } = layout === 'split' ? split : hunks;
  return (
    // The first row stays in sight while the dialog scrolls, which has this much room above its content.
    <div className="flex scroll-mt-2 flex-col gap-2">
      <div className="sticky -top-5 z-10 -my-2 flex flex-wrap items-center gap-2 bg-floating py-2">
        <div role="status" className="mr-auto flex gap-2 tabular-nums">
          <span className={added ? 'text-success' : 'text-muted'}>+{formatCount(added)} added</span>
          <span className="text-muted">·</span>
          <span className={removed ? 'text-danger' : 'text-muted'}>−{formatCount(removed)} removed</span>
          {!hasDifferences && <span>No line differences</span>}
        </div>
        <ModeSwitch label="Diff layout" modes={layouts} mode={layout} onChange={onLayoutChange} />
        <Button variant="outline" size="sm" onClick={onCopy}>
          <Copy aria-hidden />
          Copy unified diff
        </Button>
      </div>
      {approximate && (
        <p className="text-muted text-xs">
          These versions differ too much for a minimal diff; the changed region is shown as removed then
          added.
        </p>
      )}
      {hasDifferences && drawnLayout && (
        <div ref={showFromTop} className="overflow-hidden rounded-lg border border-line bg-surface">
          {drawnLayout === 'split' ? <SideBySideDiff rows={split.rows} /> : <UnifiedDiff rows={hunks.rows} />}
        </div>
      )}
      {hasDifferences && count > DIFF_RENDER_ROW_LIMIT && (
        <p className="text-muted text-xs">
          Showing the first {formatCount(DIFF_RENDER_ROW_LIMIT)} of {formatCount(count)} rows.{' '}
          {unified.length > MAX_CLIPBOARD_LENGTH
            ? 'The whole diff is too long to be copied.'
            : 'Copy unified diff includes everything.'}
        </p>
      )}
    </div>
  );
}

/** Makes room for what the user has waited for. */
const showFromTop = (diff: HTMLElement | null) => diff?.parentElement?.scrollIntoView({ block: 'start' });
