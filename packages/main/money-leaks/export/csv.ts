/*
 * Writes the findings of a report as CSV text, with the billed spend as a last row if it was
 * given. Cells are filled by position, so the header and both row builders must keep the same
 * columns in the same order.
 */
import { CATEGORY_LABELS, type MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import type { BilledContext, MoneyLeaksReport } from '@corvane/bridge/money-leaks/report.ts';
import { csvCell } from '../../text/csvCell.ts';

export const CSV_HEADER = [
  'finding_id',
  'severity',
  'category',
  'bucket',
  'region',
  'title',
  'monthly_usd',
  'amount_kind',
  'basis',
  'lower_bound',
  'upper_bound_usd',
  'data_quality',
  'cost_basis',
  'recommendation',
  'fix',
];

type Row = (string | undefined)[];

/** The report's findings as a table. */
export function buildMoneyLeaksCsv({ findings }: MoneyLeaksReport, billed?: BilledContext): string {
  const rows: Row[] = [CSV_HEADER, ...findings.map(toRow), ...(billed ? [toBilledRow(billed)] : [])];
  // The last row ends in CRLF too. A line break within a title stays inside its quoted cell.
  return rows.map((row) => `${row.map(csvCell).join(',')}\r\n`).join('');
}

function toRow(finding: MoneyLeakFinding): Row {
  // An amount of null leaves its cell empty instead of 0, and four decimals keep 0.004 visible as
  // 0.0040.
  return [
    finding.id,
    finding.severity,
    CATEGORY_LABELS[finding.category],
    finding.bucket,
    finding.region,
    finding.title,
    finding.monthlyUsd?.toFixed(4),
    finding.amountKind,
    finding.basis,
    finding.lowerBound ? 'yes' : 'no',
    finding.upperBoundUsd?.toFixed(4),
    finding.dataQuality,
    finding.costBasis,
    finding.recommendation,
    finding.fixLabel,
  ];
}

function toBilledRow(billed: BilledContext): Row {
  const { periodStart, periodEnd, unit } = billed;
  const [storage, requests, transfer, other] = [
    billed.storageUsd,
    billed.requestsUsd,
    billed.dataTransferUsd,
    billed.otherUsd,
  ].map((amount) => amount.toFixed(2));
  // Marked as billed in two columns, so that this account-wide total can be told from the
  // estimates above it.
  return [
    'billed:s3-account',
    'info',
    'Billed S3 spend (Cost Explorer)',
    '',
    '',
    `S3 ${periodStart} to ${periodEnd}`,
    billed.s3TotalUsd.toFixed(4),
    'billed',
    'billed',
    'no',
    '',
    'complete',
    `Cost Explorer UnblendedCost, account-wide. Storage ${storage}, requests ${requests}, data transfer ${transfer}, other ${other} ${unit}.`,
    '',
    '',
  ];
}
