/*
 * Renders one finished plan analysis: three headline figures, an assessment notice, the plan
 * comparison, then the assumptions, sources and dates behind the numbers. It keeps no state and
 * requests nothing, so all that it shows comes from the `analysis` prop. Numbers go through
 * `planFormats`, and the rows are left to `PlanTable`. The recommended plan's id is used twice:
 * its presence picks the colour of the notice, and the table marks the row that it names.
 */
import type { PlanAnalysis } from '@corvane/bridge/delivery/plans.ts';
import { ExternalLink } from 'lucide-react';
import { Button, InlineNotice } from '../../../ui/index.ts';
import { openExternalLink } from '../../../window/index.ts';
import { PlanTable } from './PlanTable.tsx';
import { formatPlanCount, formatPlanTraffic, formatPlanUsd } from './planFormats.ts';

/**
 * Days are counted in UTC, so they must be shown in UTC too. In New York, a window that starts at
 * 2024-05-01T00:00:00Z would otherwise read as 30 April. The locale is that of the runtime.
 */
const utcDate = new Intl.DateTimeFormat(undefined, { dateStyle: 'short', timeZone: 'UTC' });
/**
 * Needs a string that `Date` can parse: `format` throws a RangeError on an invalid date, and the
 * view would fail to render.
 */
const dateOf = (iso: string) => utcDate.format(new Date(iso));

/** Shows a month's traffic of a distribution, and what it costs by each plan. */
export function PlanAnalysisView({ analysis: { window, advice } }: { analysis: PlanAnalysis }) {
  const { usage, payAsYouGo, plans, recommendedPlanId, summary, assumptions, sources } = advice;
  // Each key is both the visible label and the React key, so the labels must differ. The cards
  // stand in the order written here. The estimate is a range, from the total with the always-free
  // allowance to the total without it.
  const figures = {
    'Requests (30 days)': formatPlanCount(usage.monthlyRequests),
    'Data transfer out (30 days)': formatPlanTraffic(usage.monthlyTransferGb),
    'Pay-as-you-go estimate / month': `${formatPlanUsd(payAsYouGo.totalWithAlwaysFreeUsd)} – ${formatPlanUsd(payAsYouGo.totalUsd)}`,
  };
  return (
    <>
      <dl className="grid gap-3 sm:grid-cols-3">
        {Object.entries(figures).map(([name, figure]) => (
          <div key={name} className="rounded-md border border-line px-3 py-2.5">
            <dt className="text-muted text-xs">{name}</dt>
            <dd className="mt-0.5 select-text font-semibold text-base">{figure}</dd>
          </div>
        ))}
      </dl>
      <InlineNotice variant={recommendedPlanId ? 'success' : 'warning'} title="Assessment">
        {summary}
      </InlineNotice>
      <PlanTable plans={plans} recommendedId={recommendedPlanId} />
      <div className="flex flex-col gap-2 text-muted text-xs">
        <strong className="text-ink">Estimates, not a quote.</strong>
        <ul className="list-disc pl-4">
          {assumptions.map((assumption) => (
            <li key={assumption}>{assumption}</li>
          ))}
        </ul>
        <p>
          Plan allowances list "No overage charges". Free has no logging; Pro adds logging; Business adds
          advanced DDoS protection, custom caching rules, private VPC origins and an uptime SLA; Premium adds
          origin failover and origin load reduction. Prices and plans fetched {sources.fetchedAt}.
        </p>
        <div className="flex flex-wrap gap-2">
          <SourceButton label="CloudFront pricing plans" address={sources.plans} />
          <SourceButton label="Pay-as-you-go rates" address={sources.payAsYouGo} />
        </div>
        <p>
          Window: {dateOf(window.start)} – {dateOf(window.end)} (UTC days, {usage.daysWithData} with traffic).
        </p>
      </div>
    </>
  );
}

/**
 * The address is handed over on a click and not put in an anchor, so this page itself never
 * navigates to it.
 */
function SourceButton({ label, address }: { label: string; address: string }) {
  return (
    <Button variant="outline" size="sm" className="text-ink" onClick={() => openExternalLink(address)}>
      {label}
      <ExternalLink aria-hidden />
    </Button>
  );
}
