/*
 * Shows billed amounts as a scrollable list of bars, and a single total as a labelled line. Both
 * leave the writing of amounts to the same formatter, so units look alike.
 */
import type { CostPoint } from '@corvane/bridge/cost/costExplorer.ts';
import { formatCostAmount, formatCostMonthLabel } from './formatCosts.ts';

interface Props {
  label: string;
  /**
   * Shown in the order given; each needs its own start date, which serves as the key of its row.
   */
  points: readonly CostPoint[];
  /**
   * Days show their start date as it is, months a label such as "Dec 2026".
   */
  isDaily?: boolean;
}

/** What was billed in each month or on each day, with bars that can be compared. */
export function SpendList({ label, points, isDaily = false }: Props) {
  // The leading 0 covers an empty list and one with only negative totals. Totals of 50, 200 and -5
  // give bars of 25%, 100% and 0.5%, the least width a bar gets.
  const highest = Math.max(0, ...points.map(({ total }) => total));
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled with the keys
    <ul aria-label={label} tabIndex={0} className="grid max-h-64 gap-1.5 overflow-y-auto pr-2">
      {points.map(({ period: { start }, total, unit }) => (
        <li key={start} className="grid grid-cols-[6rem_1fr_7rem] items-center gap-3 text-xs">
          <span className="text-muted">{isDaily ? start : formatCostMonthLabel(start)}</span>
          <span aria-hidden className="h-2 rounded-full bg-line">
            <span
              className="block h-full rounded-full bg-accent"
              style={{ width: `${Math.max(0.5, highest > 0 ? (100 * Math.max(0, total)) / highest : 0)}%` }}
            />
          </span>
          <span className="select-text text-right tabular-nums">{formatCostAmount(total, unit)}</span>
        </li>
      ))}
    </ul>
  );
}

/** What a period was billed altogether. */
export function SpendTotal({ label, amount, unit }: { label: string; amount: number; unit: string }) {
  return (
    <p className="flex items-baseline justify-between gap-3 rounded-lg border border-line px-3 py-2">
      <span className="wrap-anywhere text-muted">{label}</span>
      <span className="select-text font-semibold text-lg tabular-nums">{formatCostAmount(amount, unit)}</span>
    </p>
  );
}
