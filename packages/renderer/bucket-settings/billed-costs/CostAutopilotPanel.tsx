/*
 * Turns the monthly points into a forecast and lays out the result: a severity badge, four
 * figures, a guardrail and the spend worth investigating. The figures come from one call of
 * computeCostAutopilot, and the panel itself only rounds and formats them. Low confidence adds a
 * warning, and the investigations appear only when there are some.
 */
import type { CostPoint } from '@corvane/bridge/cost/costExplorer.ts';
import { Gauge, Search } from 'lucide-react';
import { useMemo } from 'react';
import { openMoneyLeaks } from '../../cost/index.ts';
import { Button, InlineNotice, StatusBadge } from '../../ui/index.ts';
import { type CostAutopilot, computeCostAutopilot } from './computeCostAutopilot.ts';
import { formatCostAmount } from './formatCosts.ts';
import { Guardrail } from './Guardrail.tsx';

/**
 * Needs an entry for each severity that the computation can return, since the panel looks one up
 * without a fallback. New spend and a high anomaly share the danger look and differ only in their
 * text.
 */
const severities = {
  'new-spend': { variant: 'danger', text: 'New spend' },
  high: { variant: 'danger', text: 'High anomaly' },
  watch: { variant: 'warning', text: 'Watch' },
  normal: { variant: 'success', text: 'Normal' },
} as const;

/** Foretells the month's bill, and says what to look at. */
export function CostAutopilotPanel({ months, unit }: { months: readonly CostPoint[]; unit: string }) {
  // Computed again only when another array is passed in, not at each render. Points changed in
  // place within the same array would go unnoticed.
  const result = useMemo(() => computeCostAutopilot(months), [months]);
  const { severity, confidence, currentSpend, forecast, baseline, changePercent, recommendations } = result;
  const { variant, text } = severities[severity];
  // Binds the unit once, so that the tiles and the investigations show their amounts in the same
  // currency.
  const inCurrency = (amount: number) => formatCostAmount(amount, unit);
  // Rounded before the sign is chosen: 12.4 shows as "+12%", -7.6 as "-8%", and -0.4 as "+0%". The
  // 0 that stands in for a missing percentage is not shown, because the tile tests changePercent
  // itself and then says "No baseline".
  const change = Math.round(changePercent ?? 0);
  return (
    <section aria-label="Cost Autopilot" className="grid gap-3 rounded-lg border border-line p-4">
      <div className="flex flex-wrap items-start gap-3">
        <div className="min-w-0 flex-1">
          <h4 className="flex items-center gap-2 font-medium">
            <Gauge aria-hidden className="size-4" />
            Cost Autopilot
            <StatusBadge variant={variant}>{text}</StatusBadge>
          </h4>
          <p className="text-muted text-xs">
            Month-end forecast from actual Cost Explorer spend, compared with the median of up to five
            completed months. Forecast confidence: {confidence}.
          </p>
        </div>
        <Button variant="outline" size="sm" onClick={() => openMoneyLeaks()}>
          <Search aria-hidden />
          Find money leaks
        </Button>
      </div>
      <dl className="grid grid-cols-4 gap-3">
        <Tile value={inCurrency(currentSpend)} caption="month to date" />
        <Tile value={inCurrency(forecast)} caption="month-end forecast" />
        <Tile value={inCurrency(baseline)} caption="historical median" />
        <Tile
          value={changePercent === undefined ? 'No baseline' : `${change >= 0 ? '+' : ''}${change}%`}
          caption="forecast variance"
        />
      </dl>
      <Guardrail forecast={forecast} />
      {confidence === 'low' && (
        <InlineNotice variant="warning">
          The month has fewer than four elapsed days; treat this forecast as directional.
        </InlineNotice>
      )}
      {recommendations.length > 0 && (
        <Investigations recommendations={recommendations} inCurrency={inCurrency} />
      )}
    </section>
  );
}

/**
 * The caption comes first in the markup, as a term precedes its description in a description list.
 * The reversed column draws the value above it.
 */
function Tile({ value, caption }: { value: string; caption: string }) {
  return (
    <div className="flex flex-col-reverse">
      <dt className="text-muted text-xs">{caption}</dt>
      <dd className="select-text font-semibold text-lg tabular-nums">{value}</dd>
    </div>
  );
}

/**
 * Takes the type of its list from CostAutopilot, so the two cannot drift apart. The entries are
 * drawn in the order in which they come, which leaves the ranking to the computation. The amounts
 * are formatted by the function passed in, as this component is not told the currency.
 */
function Investigations({
  recommendations,
  inCurrency,
}: Pick<CostAutopilot, 'recommendations'> & { inCurrency: (amount: number) => string }) {
  return (
    <div className="grid gap-2">
      <h5 className="font-medium">Prioritized investigations</h5>
      <ul className="grid gap-2">
        {recommendations.map(({ id, title, reason, action, monthlyCostAtRisk }) => (
          <li key={id} className="rounded-md border border-line px-3 py-2">
            <p className="flex justify-between gap-3 font-medium">
              {title}
              <span className="text-muted text-xs">
                {inCurrency(monthlyCostAtRisk)} forecast cost at risk
              </span>
            </p>
            <p className="text-muted text-xs">
              {reason} {action}
            </p>
          </li>
        ))}
      </ul>
      <p className="text-muted text-xs">
        Cost at risk identifies spend worth investigating; it is not a guaranteed savings estimate.
      </p>
    </div>
  );
}
