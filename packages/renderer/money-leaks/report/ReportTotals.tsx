import { formatLeakUsd } from '@corvane/bridge/money-leaks/amounts.ts';
import type { MoneyLeaksReport } from '@corvane/bridge/money-leaks/report.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';

/** What all findings add up to. */
export function ReportTotals({
  report: { totals, buckets, budget, generatedAt },
}: {
  report: MoneyLeaksReport;
}) {
  const { savingsUsd, costAtRiskUsd, lowerBound, insufficientCount } = totals;
  const read = buckets.filter(({ status }) => status === 'scanned' || status === 'partial').length;
  const unknown =
    insufficientCount &&
    `Not in these sums: ${pluralizeCount(insufficientCount, 'finding')} without a figure.`;
  return (
    <section aria-label="Totals" className="grid gap-2">
      <dl className="grid grid-cols-2 gap-3">
        <Total name="You could save" amount={formatLeakUsd(savingsUsd, lowerBound)}>
          with the rules below
        </Total>
        <Total name="Cost at risk" amount={formatLeakUsd(costAtRiskUsd)}>
          for downloads and CloudFront, which other habits avoid
        </Total>
      </dl>
      <p className="text-muted text-xs">
        {formatDateTime(generatedAt)}: {pluralizeCount(read, 'bucket')} read with{' '}
        {pluralizeCount(budget.requestsUsed, 'request')}. All amounts are estimates by list prices, without
        discounts and taxes. {unknown || ''}
      </p>
    </section>
  );
}

function Total({ name, amount, children }: { name: string; amount: string; children: string }) {
  return (
    <div className="rounded-lg border border-line px-4 py-3">
      <dt className="text-muted">{name}</dt>
      <dd className="select-text">
        <span className="font-semibold text-xl tabular-nums">{amount}</span> a month
        <span className="block text-muted text-xs">{children}</span>
      </dd>
    </div>
  );
}
