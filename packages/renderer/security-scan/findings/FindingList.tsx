/*
 * Shows the findings of one scan as a filtered, paged list, with counts in the labels of the
 * severity filter. One state object holds severity, status and page and is the input of the
 * findings query, so a click on a filter or a page button changes that state and thereby the
 * request. The counts come from a second query that depends on the scan alone, and the list does
 * not wait for them. Each finding is handed to FindingRow, together with isReadOnly.
 */
import type { FindingStatus, Severity } from '@corvane/bridge/security-scan/findings.ts';
import type { PiiScan } from '@corvane/bridge/security-scan/scans.ts';
import { ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { SettingReading } from '../../bucket-settings/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, InlineNotice, ModeSwitch, PageState } from '../../ui/index.ts';
import { FindingRow } from './FindingRow.tsx';
import { pageSize, type Shown, useFindingCounts, useFindings } from './useFindings.ts';

interface Props {
  scan: PiiScan;
  isReadOnly: boolean;
}

const statuses: Record<FindingStatus, string> = { open: 'Open', remediated: 'Fixed', dismissed: 'Dismissed' };

/** What a scan has found, page by page. */
export function FindingList({ scan, isReadOnly }: Props) {
  // A page number counts within one filtered result and may lie past the end of another, so both
  // filters below set it back to 0 when they change.
  const [shown, setShown] = useState<Shown>({ severity: 'all', status: 'open', page: 0 });
  const counting = useFindingCounts(scan.id);
  const reading = useFindings(scan.id, shown);
  // Stays undefined while the counts load or when their first load failed. A failed refetch later
  // on keeps the data that was there, and so the numbers.
  const counts = counting.isPending || counting.isLoadingError ? undefined : counting.data.counts;
  // The counts cover open findings only, so they join the names only while open ones are shown:
  // with a count of 12, "High" reads "High 12", and plain "High" again under Fixed or Dismissed.
  const nameOf = (name: string, count: number | undefined) =>
    count === undefined || shown.status !== 'open' ? name : `${name} ${formatCount(count)}`;
  const severities: Record<Severity | 'all', string> = {
    all: nameOf('All', counts?.total),
    high: nameOf('High', counts?.high),
    medium: nameOf('Medium', counts?.medium),
    low: nameOf('Low', counts?.low),
  };
  // Goes by the counts of the scan and not by the rows on the page, so the warning does not come
  // and go with the filters.
  const hasSecrets = counts?.byCategory.some(({ category }) => category.startsWith('secret_'));

  // This return has to come after the hooks, because React needs the same hooks in each render.
  // Only a successful scan may say "Nothing found"; with any other status, zero findings prove
  // nothing and nothing is drawn.
  if (scan.totalFindings === 0)
    return scan.status === 'success' ? (
      <PageState variant="empty" icon={<ShieldCheck />} title="Nothing found" />
    ) : null;
  return (
    <section aria-label="Findings" className="flex flex-col gap-3">
      {hasSecrets && (
        <InlineNotice variant="warning">
          Whoever could read a secret may have kept it. Make it invalid where it came from, then remove it
          from the file.
        </InlineNotice>
      )}
      <div className="flex flex-wrap justify-between gap-2">
        <ModeSwitch
          label="Severity"
          modes={severities}
          mode={shown.severity}
          onChange={(severity) => setShown({ ...shown, severity, page: 0 })}
        />
        <ModeSwitch
          label="State"
          modes={statuses}
          mode={shown.status}
          onChange={(status) => setShown({ ...shown, status, page: 0 })}
        />
      </div>
      <SettingReading reading={reading} what="findings" loadingText="Loading findings">
        {({ rows, totalMatched }) => (
          <>
            {rows.length === 0 && <PageState variant="filtered-empty" title="None of these" />}
            <ul className="grid gap-2">
              {rows.map((finding) => (
                <FindingRow key={finding.id} finding={finding} isReadOnly={isReadOnly} />
              ))}
            </ul>
            {totalMatched > pageSize && (
              <Pages
                page={shown.page}
                total={totalMatched}
                onChange={(page) => setShown({ ...shown, page })}
              />
            )}
          </>
        )}
      </SettingReading>
    </section>
  );
}

interface PagesProps {
  page: number;
  total: number;
  onChange: (page: number) => void;
}

function Pages({ page, total, onChange }: PagesProps) {
  // Pages count from 0. With 250 findings, page 2 gives first = 200 and last = min(300, 250) =
  // 250, shown as 201–250 of 250; as last equals total, Next is then disabled.
  const first = page * pageSize;
  const last = Math.min(first + pageSize, total);
  return (
    <nav aria-label="Pages of findings" className="flex items-center justify-end gap-2">
      <span className="text-muted text-xs tabular-nums">
        {formatCount(first + 1)}–{formatCount(last)} of {formatCount(total)}
      </span>
      <Button size="sm" variant="outline" disabled={page === 0} onClick={() => onChange(page - 1)}>
        Previous
      </Button>
      <Button size="sm" variant="outline" disabled={last === total} onClick={() => onChange(page + 1)}>
        Next
      </Button>
    </nav>
  );
}
