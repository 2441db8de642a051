import { Copy } from 'lucide-react';
import { useDeferredValue } from 'react';
import { formatCount } from '../../formatNumbers.ts';
import { Button, ModeSwitch } from '../../ui/index.ts';
import { DIFF_RENDER_ROW_LIMIT, type TextComparison } from './compareTexts.ts';
import { SideBySideDiff } from './SideBySideDiff.tsx';
import { UnifiedDiff } from './UnifiedDiff.tsx';

export type DiffLayout = 'split' | 'unified';

const layouts: Record<DiffLayout, string> = { split: 'Side by side', unified: 'Unified' };

interface Props {
  comparison: TextComparison;
  layout: DiffLayout;
  onLayoutChange: (layout: DiffLayout) => void;
  /** Copies the unified diff. */
  onCopy: () => void;
}

/** The differences between two texts. */
export function DiffView({ comparison: { stats, split, hunks }, layout, onLayoutChange, onCopy }: Props) {
  const { added, removed, approximate } = stats;
  const hasDifferences = added + removed > 0;
  // Thousands of rows are drawn bit by bit, while the window can be used.
  const drawnLayout = useDeferredValue<DiffLayout | null>(layout, null);
  const { count } = layout === 'split' ? split : hunks;
  return (
    <div className="flex grow flex-col gap-2">
      <div className="flex flex-wrap items-center gap-2">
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
      {hasDifferences && (
        <div className="flex-[1_0_20rem] overflow-y-auto rounded-lg border border-line bg-surface">
          {drawnLayout === 'split' && <SideBySideDiff rows={split.rows} />}
          {drawnLayout === 'unified' && <UnifiedDiff rows={hunks.rows} />}
        </div>
      )}
      {hasDifferences && count > DIFF_RENDER_ROW_LIMIT && (
        <p className="text-muted text-xs">
          Showing the first {formatCount(DIFF_RENDER_ROW_LIMIT)} of {formatCount(count)} rows. Copy unified
          diff includes everything.
        </p>
      )}
    </div>
  );
}
