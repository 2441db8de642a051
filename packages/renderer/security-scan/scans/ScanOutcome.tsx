/*
 * Tells how a scan ended: one quiet line if it succeeded without gaps, otherwise a notice with the
 * error, the coverage and each gap.
 */
import type { PiiScan, PiiScanRecord } from '@corvane/bridge/security-scan/scans.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { InlineNotice } from '../../ui/index.ts';
import { describeCoverage, findGaps } from './describeCoverage.ts';

/** How a scan ended, and what it has left out. */
export function ScanOutcome({ scan }: { scan: PiiScan }) {
  // Without stored options the record is empty, which yields neither prefix nor gaps.
  const record = JSON.parse(scan.optionsJson ?? '{}') as PiiScanRecord;
  const coverage = describeCoverage(scan, record);
  const gaps = findGaps(record);
  if (scan.status === 'success' && !gaps.length) return <p className="text-muted">{coverage}</p>;
  // Other statuses find no entry here, so a successful scan with gaps gets the fallback title
  // below.
  const title = { failed: 'The scan failed', cancelled: 'The scan was stopped' }[scan.status as string];
  return (
    <InlineNotice
      variant={scan.status === 'failed' ? 'danger' : 'warning'}
      title={title ?? 'Not everything was looked at'}
    >
      {[scan.error, coverage, ...gaps].map(
        (sentence) => sentence && <p key={sentence}>{visibleText(sentence)}</p>,
      )}
    </InlineNotice>
  );
}
