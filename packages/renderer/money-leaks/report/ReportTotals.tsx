/*
 * Sums up a report: what could be saved, what is at risk, the amount for each category, and how
 * much was read for it. These figures are estimates worked out from the findings. The real bill
 * stands apart from them, and is asked for only by a click because the answer costs money. Once
 * `bill.billed` is there, it takes the place of the button.
 */
import { formatLeakUsd, sumOfFindings } from '@corvane/bridge/money-leaks/amounts.ts';
import { CATEGORY_LABELS } from '@corvane/bridge/money-leaks/findings.ts';
import type { BilledContext, MoneyLeaksReport } from '@corvane/bridge/money-leaks/report.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { Button } from '../../ui/index.ts';
import type { useBilledContext } from './useBilledContext.ts';

interface Props {
  report: MoneyLeaksReport;
  /**
   * The hook's state comes from the caller, so this component shows the bill but does not hold it.
   */
  bill: ReturnType<typeof useBilledContext>;
}

/** What all findings add up to, and those of each kind. */
export function ReportTotals({ report, bill }: Props) {
  const { findings, totals, buckets, budget, generatedAt } = report;
  const { lowerBound, insufficientCount } = totals;
  // The two lists split the findings without overlap: whatever is not `savings` counts as at risk,
  // so no kind is lost or added twice. Only the savings amount is given `lowerBound`.
  const savings = findings.filter(({ amountKind }) => amountKind === 'savings');
  const atRisk = findings.filter(({ amountKind }) => amountKind !== 'savings');
  // Partly read buckets count as read. With 10 scanned, 2 partial and 1 skipped, the line below
  // says 12.
  const read = buckets.filter(({ status }) => status === 'scanned' || status === 'partial').length;
  return (
    <section aria-label="Totals" className="grid gap-2">
      <dl className="grid grid-cols-2 gap-3">
        <Total name="You could save" amount={formatLeakUsd(sumOfFindings(savings), lowerBound, 'Unknown')}>
          with the rules below
        </Total>
        <Total name="Cost at risk" amount={formatLeakUsd(sumOfFindings(atRisk), false, 'Unknown')}>
          for downloads and CloudFront, which other habits avoid
        </Total>
      </dl>
      <ul className="grid grid-cols-2 gap-x-8 gap-y-1 px-4 py-1">
        {Object.entries(CATEGORY_LABELS).map(([category, label]) => {
          // Here both kinds of amount go into one sum, so a category can hold savings and costs at
          // risk together.
          const own = findings.filter((finding) => finding.category === category);
          if (!own.length) return null;
          return (
            <li key={category} className="flex justify-between gap-2">
              <span>{label}</span>
              <span className="text-muted tabular-nums">{formatLeakUsd(sumOfFindings(own))}</span>
            </li>
          );
        })}
      </ul>
      {bill.billed ? (
        <BilledMonth billed={bill.billed} />
      ) : (
        <p className="flex flex-wrap items-center gap-2 px-4 text-muted">
          <Button size="sm" variant="outline" loading={bill.isPending} onClick={() => bill.ask()}>
            Compare with the last bill
          </Button>
          Cost Explorer charges $0.01 for the answer.
        </p>
      )}
      <p className="text-muted text-xs">
        {formatDateTime(generatedAt)}: {pluralizeCount(read, 'bucket')} read with{' '}
        {pluralizeCount(budget.requestsUsed, 'request')}. All amounts are estimates by list prices, without
        discounts and taxes.
        {insufficientCount > 0 &&
          ` Not in these sums: ${pluralizeCount(insufficientCount, 'finding')} without a figure.`}
      </p>
    </section>
  );
}

/** What AWS has billed, which is no estimate. */
function BilledMonth({ billed }: { billed: BilledContext }) {
  // The amounts that are not named here are gathered in `parts`.
  const { periodStart, unit, s3TotalUsd, ...parts } = billed;
  // The currency is the one of the bill, which need not be the dollar. `toLocaleString` throws if
  // the unit is not a well-formed currency code.
  const money = (amount: number) => amount.toLocaleString('en-US', { style: 'currency', currency: unit });
  // The month has to be read in UTC. The first of March at midnight UTC would otherwise show as
  // February for a user west of Greenwich.
  const month = new Date(periodStart).toLocaleDateString(undefined, {
    month: 'long',
    year: 'numeric',
    timeZone: 'UTC',
  });
  return (
    <p className="px-4">
      AWS billed <strong>{money(s3TotalUsd)}</strong> for S3 in {month}, for the whole account:{' '}
      {money(parts.storageUsd)} for storage, {money(parts.requestsUsd)} for requests,{' '}
      {money(parts.dataTransferUsd)} for data transfer, {money(parts.otherUsd)} for the rest.
    </p>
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
