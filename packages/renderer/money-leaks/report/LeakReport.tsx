/*
 * Lays out a finished scan: totals, coverage, and then the findings grouped by bucket. The report
 * is never altered here; fixes are remembered beside it as a list of finding ids. So a card
 * changes its look after a fix, while the totals and the bucket sums stay those of the scan.
 */
import { formatLeakUsd } from '@corvane/bridge/money-leaks/amounts.ts';
import { PiggyBank } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { ItemName, PageState } from '../../ui/index.ts';
import { groupFindingsByBucket } from '../texts/findingTexts.ts';
import { FindingCard } from './FindingCard.tsx';
import { missingFrom } from './missingFrom.ts';
import { ReportCoverage } from './ReportCoverage.tsx';
import { ReportTotals } from './ReportTotals.tsx';

/** What a scan has found, bucket by bucket, and what it could not look at. */
export function LeakReport({ report, bill }: ComponentProps<typeof ReportTotals>) {
  /** The findings that were dealt with since. */
  const [fixed, setFixed] = useState<readonly string[]>([]);
  // An empty list does not prove that nothing leaks: the title below claims that only if
  // `missingFrom` has nothing to name.
  const groups = groupFindingsByBucket(report.findings);
  // A bucket's sum is left out when it has a single finding, whose card shows its own amount, and
  // when the sum is not above zero.
  return (
    <>
      <ReportTotals report={report} bill={bill} />
      <ReportCoverage report={report} />
      {groups.length === 0 && (
        <PageState
          variant="empty"
          icon={<PiggyBank />}
          title={missingFrom(report).length ? 'Nothing found in what could be read' : 'No money leaks found'}
        />
      )}
      {groups.map(({ bucket, findings, monthlyUsd }) => (
        <section key={bucket} aria-label={bucket} className="grid gap-2">
          <h3 className="flex min-w-0 items-baseline justify-between gap-3 font-semibold">
            <ItemName name={bucket} />
            {monthlyUsd > 0 && findings.length > 1 && (
              <span className="shrink-0 font-normal text-muted tabular-nums">
                {formatLeakUsd(monthlyUsd)}/mo in all
              </span>
            )}
          </h3>
          <ul className="grid gap-2">
            {findings.map((finding) => (
              <FindingCard
                key={finding.id}
                finding={finding}
                isFixed={fixed.includes(finding.id)}
                onFixed={() => setFixed((before) => [...before, finding.id])}
              />
            ))}
          </ul>
        </section>
      ))}
    </>
  );
}
