/*
 * Draws one toggle button per filter, each with its count. It holds no state: the parent passes
 * the chosen filter in and hears of each click through onChange.
 */
import { formatCount } from '../../text/formatNumbers.ts';
import type { TransfersSummary } from '../transfersPanelStore.ts';
import { type TransferFilter, transferFilters } from './transferTables.ts';

interface TransferFiltersProps {
  counts: TransfersSummary;
  filter: TransferFilter;
  onChange: (filter: TransferFilter) => void;
}

/** Chooses which transfers the list shows. */
export function TransferFilters({ counts, filter, onChange }: TransferFiltersProps) {
  // The sum has no start value, so counts needs at least one entry. With active 2, attention 1,
  // paused 1 and done 2, All shows 6.
  const all = Object.values(counts).reduce((sum, count) => sum + count);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms
    <div role="group" aria-label="Filter transfers" className="flex flex-wrap gap-1 text-xs">
      {transferFilters.map(({ value, label }) => (
        <button
          key={value}
          type="button"
          aria-pressed={value === filter}
          onClick={() => onChange(value)}
          className="flex h-compact items-center gap-1.5 rounded-md px-2 text-muted hover:bg-hover hover:text-ink aria-pressed:bg-selected aria-pressed:font-medium aria-pressed:text-ink"
        >
          {label} <span className="tabular-nums">{formatCount(value === 'all' ? all : counts[value])}</span>
        </button>
      ))}
    </div>
  );
}
