/*
 * Tells how far a report can be relied on. A warning comes first if the scan was stopped or left
 * something out, and a collapsible list then gives the details by account check and bucket.
 */
import type { MoneyLeaksReport } from '@corvane/bridge/money-leaks/report.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { CollapsibleSection, InlineNotice } from '../../ui/index.ts';
import { missingFrom } from './missingFrom.ts';

/** Says what a scan has looked at, and first what it could not. */
export function ReportCoverage({ report }: { report: MoneyLeaksReport }) {
  const { accountChecks, buckets, cancelled, budget } = report;
  const missing = missingFrom(report);
  // The first match wins: a scan that was stopped after using up its requests is reported as
  // stopped. The last text is the fallback, and the notice is drawn only if the scan was cancelled
  // or something is missing.
  const reason =
    (cancelled && 'The scan was stopped') ||
    (budget.exhausted && 'The scan has used all of its requests') ||
    'Not everything could be read';
  // Account checks are listed whatever their status. Buckets appear only with notes, because
  // `flatMap` drops the empty array.
  const details = [
    ...accountChecks.map(({ name, detail }) => ({ name, text: detail })),
    ...buckets.flatMap(({ name, notes }) => (notes.length ? { name, text: notes.join(' ') } : [])),
  ];
  // Skipped buckets are not counted, partly read ones are. One source whose name starts with `S3
  // Inventory` is enough to leave a bucket out of this count.
  const withoutIndex = buckets.filter(
    ({ status, dataSources }) =>
      status !== 'skipped' && !dataSources.some((source) => source.startsWith('S3 Inventory')),
  );
  return (
    <>
      {(cancelled || missing.length > 0) && (
        <InlineNotice variant="warning" title={`${reason}: there may be more to find.`}>
          {missing.length > 0 && `Left out, in whole or in part: ${missing.join(', ')}.`}
        </InlineNotice>
      )}
      <CollapsibleSection title="What was looked at">
        <ul className="grid gap-1 text-muted text-xs">
          {details.map(({ name, text }) => (
            <li key={`${name} ${text}`} className="wrap-anywhere select-text">
              <span className="text-ink">{name}:</span> {text}
            </li>
          ))}
          {withoutIndex.length > 0 && (
            <li>
              Without a local index of their own, {pluralizeCount(withoutIndex.length, 'bucket')} did not tell
              how old their files are. You can make one in a bucket’s settings, under Index.
            </li>
          )}
        </ul>
      </CollapsibleSection>
    </>
  );
}
