/*
 * Renders a report as one Markdown document that goes from the scan and its summary to the
 * findings and what was not covered. The helpers for these parts return arrays of lines, which the
 * builder spreads in order and joins with line breaks. An empty array therefore leaves a part out,
 * while an empty string makes a blank line. Two text helpers at the end keep line breaks in
 * titles, notes and other free texts from breaking the layout.
 */
import { sumOfFindings } from '@corvane/bridge/money-leaks/amounts.ts';
import { CATEGORY_LABELS, type MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import type { BilledContext, MoneyLeaksReport } from '@corvane/bridge/money-leaks/report.ts';
import { inThousands } from '../../text/inThousands.ts';
import { PRICE_SOURCE } from '../rules/prices.ts';
import { amountLabel, formatUsdAmount } from './amountTexts.ts';

/** The report as a document. */
export function buildMoneyLeaksMarkdown(report: MoneyLeaksReport, billed?: BilledContext): string {
  const { findings } = report;
  // The empty last entry gives the document its final line break.
  return [
    '# Corvane — Money leaks report',
    '',
    ...describeScan(report),
    '',
    '## Summary',
    '',
    ...summarize(report, billed),
    '',
    '> Estimates use bundled public on-demand list prices and measured bytes/requests. They exclude taxes, credits, private pricing and Free Tier. Billed figures come from AWS Cost Explorer and are account-wide.',
    '',
    '## Findings',
    '',
    ...(findings.length ? [] : ['No money leaks were found in the scanned scope.', '']),
    '| Severity | Category | Bucket | Amount | Data | Fix |',
    '| --- | --- | --- | --- | --- | --- |',
    ...findings.map(toRow),
    '',
    ...findings.flatMap(describeFinding),
    ...describeCoverage(report),
    `_Price source: ${report.priceSource || PRICE_SOURCE}_`,
    '',
  ].join('\n');
}

function describeScan({ budget, ...report }: MoneyLeaksReport): string[] {
  const scope =
    report.scope === 'account'
      ? 'all buckets in the active account'
      : report.buckets.map(({ name }) => name).join(', ');
  // A partly read bucket counts as done: two scanned, one partial and one skipped give 3 of 4.
  const done = report.buckets.filter(({ status }) => status === 'scanned' || status === 'partial').length;
  const reached = budget.exhausted ? ' (budget reached — results are partial)' : '';
  return [
    `- Generated: ${report.generatedAt}`,
    ...(report.profileLabel ? [`- Profile: ${mdEscape(report.profileLabel)}`] : []),
    `- Scope: ${scope}`,
    `- Buckets scanned: ${done} of ${report.buckets.length}`,
    `- AWS requests used: ${inThousands(budget.requestsUsed)} of a ${inThousands(budget.requestBudget)} budget${reached}`,
    ...(report.cancelled ? ['- **Scan was cancelled; results are partial.**'] : []),
  ];
}

function summarize({ findings, totals }: MoneyLeaksReport, billed: BilledContext | undefined): string[] {
  const { insufficientCount } = totals;
  const unknown = insufficientCount ? ` (${insufficientCount} need more data for a dollar figure)` : '';
  // The two filters are exact opposites, so a finding lands in one sum or the other and never in
  // both.
  const savings = sumOfFindings(findings.filter(({ amountKind }) => amountKind === 'savings'));
  const atRisk = sumOfFindings(findings.filter(({ amountKind }) => amountKind !== 'savings'));
  // The lower-bound mark of the totals goes to the savings alone; the sum at risk is shown without
  // one.
  return [
    `- Estimated monthly savings from fixes: **${formatUsdAmount(savings, totals.lowerBound)}** (estimate)`,
    `- Estimated monthly cost at risk (egress, invalidations): **${formatUsdAmount(atRisk)}** (estimate)`,
    `- Findings: ${totals.findingCount}${unknown}`,
    billed
      ? `- Billed S3 spend ${billed.periodStart} → ${billed.periodEnd}: **${formatUsdAmount(billed.s3TotalUsd)}** (billed, Cost Explorer, account-wide) — storage ${formatUsdAmount(billed.storageUsd)}, requests ${formatUsdAmount(billed.requestsUsd)}, data transfer ${formatUsdAmount(billed.dataTransferUsd)}, other ${formatUsdAmount(billed.otherUsd)}`
      : '- Billed amounts: not included (Cost Explorer unavailable or not loaded).',
  ];
}

function toRow(finding: MoneyLeakFinding): string {
  // The defaults apply to undefined only: a finding without a bucket is shown as one of the
  // account, and one without a fix label as manual work.
  const { severity, category, bucket = 'account', dataQuality, fixLabel = 'manual' } = finding;
  // These cells are escaped because a pipe in one of them would open another column and shift the
  // rest of the row.
  const [label, place, amount, fix] = [CATEGORY_LABELS[category], bucket, amountLabel(finding), fixLabel].map(
    mdEscape,
  );
  return `| ${severity} | ${label} | ${place} | ${amount} | ${dataQuality} | ${fix} |`;
}

/**
 * The heading gets the full escape, while the body only has its line breaks joined, so pipes and
 * backslashes stay there as they are.
 */
function describeFinding(finding: MoneyLeakFinding): string[] {
  return [
    `### ${mdEscape(finding.title)}`,
    '',
    mdLine(finding.summary),
    '',
    `- **Amount:** ${amountLabel(finding)}`,
    `- **How it was estimated:** ${mdLine(finding.costBasis)}`,
    ...finding.evidence.map((line) => `- ${mdLine(line)}`),
    `- **Recommendation:** ${mdLine(finding.recommendation)}`,
    ...(finding.fixLabel ? [`- **One-click fix in Corvane:** ${mdLine(finding.fixLabel)}`] : []),
    '',
  ];
}

/** What was not looked at, or only in part. */
function describeCoverage({ accountChecks, buckets }: MoneyLeaksReport): string[] {
  // A scanned bucket is listed as well if it has notes, since a note tells of something that did
  // not go to plan.
  const incomplete = buckets.filter(({ status, notes }) => status !== 'scanned' || notes.length);
  // With nothing to tell, the heading is left out too.
  if (!accountChecks.length && !incomplete.length) return [];
  return [
    '## Coverage and limitations',
    '',
    ...accountChecks.map(({ name, status, detail }) => `- ${name}: ${status} — ${mdEscape(detail)}`),
    ...incomplete.map(({ name, region, status, notes }) => {
      const reasons = notes.length ? ` — ${mdEscape(notes.join('; '))}` : '';
      return `- ${mdEscape(name)} (${region}): ${status}${reasons}`;
    }),
    '',
  ];
}

/**
 * Backslashes must be doubled before pipes are escaped. That way a|b becomes a\|b; in the other
 * order it would end as a\\|b, an escaped backslash before a bare pipe.
 */
function mdEscape(text: string): string {
  return text
    .replaceAll('\\', '\\\\')
    .replaceAll('|', '\\|')
    .replaceAll(/\r\n|\r|\n/g, ' ');
}

/** Keeps text in its line, so that no name can begin a heading of its own. */
function mdLine(text: string): string {
  // A whole run of line breaks becomes one space here, where mdEscape puts a space for each break.
  return text.replaceAll(/[\r\n]+/g, ' ');
}
