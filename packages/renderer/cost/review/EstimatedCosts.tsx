/*
 * Renders an estimate as a column of cost lines with an optional total below. Each line passes
 * through CostLine, which has amountOf turn its two optional figures into one text. Upper bounds
 * go through formatUsdCeiling and plain amounts through formatUsd, so a maximum is not rounded
 * down.
 */
import type { BillableCostLine, BillableOperationEstimate } from '../estimator/estimate.ts';
import { formatUsd, formatUsdCeiling } from '../formatUsd.ts';

/** The lines of an estimate, their amounts one under the other. */
export function EstimatedCosts({ estimate }: { estimate: BillableOperationEstimate }) {
  // A total of 0 still gets its row, as only undefined leaves it out. Labels serve as React keys
  // below, so they must differ within one estimate.
  const { costs, totalMaximumUsd } = estimate;
  return (
    <div className="divide-y divide-line overflow-hidden rounded-md bg-canvas">
      {costs.map((line) => (
        <CostLine key={line.label} line={line} />
      ))}
      {totalMaximumUsd !== undefined && (
        <div className="flex justify-between gap-6 bg-hover px-3 py-2 font-semibold">
          <p>Estimated total</p>
          <p className="font-mono text-code">up to {formatUsdCeiling(totalMaximumUsd)}</p>
        </div>
      )}
    </div>
  );
}

function CostLine({ line }: { line: BillableCostLine }) {
  const amount = amountOf(line);
  return (
    <div className="flex items-start justify-between gap-6 px-3 py-2">
      <div className="min-w-0">
        <p className="font-medium">{line.label}</p>
        <p className="text-pretty text-muted text-xs">{line.explanation}</p>
      </div>
      <div className="shrink-0 text-right">
        <p className="font-mono text-code">{amount}</p>
        {/* Where nothing is known of the amount, that line says the same already. */}
        {amount.toLowerCase() !== line.cadence && (
          <p className="text-2xs text-muted uppercase tracking-wide">{line.cadence}</p>
        )}
      </div>
    </div>
  );
}

/**
 * An amount alone reads like "$0.0030", a maximum alone like "up to $0.02", both like
 * "$0.00–$0.02", and neither gives "Usage-dependent". The checks are against undefined, so 0
 * counts as a known amount.
 */
function amountOf({ amountUsd, maximumUsd }: BillableCostLine): string {
  const most = maximumUsd === undefined ? undefined : formatUsdCeiling(maximumUsd);
  if (amountUsd === undefined) return most === undefined ? 'Usage-dependent' : `up to ${most}`;
  return formatUsd(amountUsd) + (most === undefined ? '' : `–${most}`);
}
