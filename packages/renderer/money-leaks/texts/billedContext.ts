/*
 * Sums up the last finished month of the bill by what the usage was for. The month is chosen
 * first, then its entries are added up per kind through classifyS3UsageType, which puts an entry
 * in exactly one kind.
 */
import type { CostPoint } from '@corvane/bridge/cost/costExplorer.ts';
import type { BilledContext } from '@corvane/bridge/money-leaks/report.ts';

/**
 * The first match wins, so the order counts: "CloudFront-Requests" fits two patterns and becomes
 * dataTransfer.
 */
const kinds = {
  dataTransfer: /DataTransfer|-Out-Bytes|-In-Bytes|CloudFront|AWS-Out|AWS-In/i,
  requests: /Requests?-|Requests$/i,
  storage: /TimedStorage|ByteHrs|EarlyDelete|Storage/i,
};

/** What an entry of the bill is for, by its type as in "USE1-TimedStorage-ByteHrs". */
export function classifyS3UsageType(usageType: string): keyof typeof kinds | 'other' {
  const known = Object.entries(kinds).find(([, pattern]) => pattern.test(usageType));
  return known ? (known[0] as keyof typeof kinds) : 'other';
}

const day = /^\d{4}-\d\d-\d\d$/;

/** What the last whole month has cost; nothing when no month is over yet. */
export function buildBilledContext(
  months: readonly CostPoint[] | undefined,
  defaultUnit = 'USD',
  now = new Date(),
): BilledContext | undefined {
  const current = now.toISOString().slice(0, 7);
  // Full ISO dates sort as text in the order of time, which is why the day test comes first. The
  // filter also makes a new array, so sort leaves the caller's list as it was.
  const month = (months ?? [])
    .filter(
      ({ period }) => day.test(period.start) && day.test(period.end) && !period.start.startsWith(current),
    )
    .sort((one, other) => (one.period.start < other.period.start ? -1 : 1))
    .at(-1);
  if (!month) return undefined;
  // One amount that is NaN would make the whole sum NaN.
  const sumOf = (kind: ReturnType<typeof classifyS3UsageType>) =>
    month.byUsageType
      .filter(({ usageType, amount }) => Number.isFinite(amount) && classifyS3UsageType(usageType) === kind)
      .reduce((sum, { amount }) => sum + amount, 0);
  // Credits can be more than the costs.
  const atLeastZero = (amount: number) => Math.max(0, amount);
  // An empty unit takes the default; a malformed one such as "usd" becomes USD.
  const unit = month.unit || defaultUnit;
  return {
    source: 'Cost Explorer',
    periodStart: month.period.start,
    periodEnd: month.period.end,
    unit: /^[A-Z]{3}$/.test(unit) ? unit : 'USD',
    s3TotalUsd: atLeastZero(month.total),
    storageUsd: atLeastZero(sumOf('storage')),
    requestsUsd: atLeastZero(sumOf('requests')),
    dataTransferUsd: atLeastZero(sumOf('dataTransfer')),
    otherUsd: atLeastZero(sumOf('other')),
  };
}
