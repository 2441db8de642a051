/*
 * Shows what a successful S3 Select query returned. CSV records are parsed into a table with
 * numbered columns, JSON records go pretty-printed into a read-only editor, and empty records lead
 * to an empty state. The copy button takes the raw text, not the parsed rows.
 */
import { Suspense, useMemo } from 'react';
import { prettyJson } from '../../../json-text/index.ts';
import { formatCount, pluralizeCount } from '../../../text/formatNumbers.ts';
import { CopyButton, InlineNotice, LazyCodeEditor, PageState, Skeleton } from '../../../ui/index.ts';
import { ResultTable } from '../ResultTable.tsx';
import { MOST_ROWS, parseCsvPreview } from './parseCsvPreview.ts';
import type { Selected } from './useS3Select.ts';

/** What a query has found. */
export function SelectOutcome({ selected }: { selected: Selected }) {
  const { records, format, truncated, elapsed } = selected;
  // Undefined for JSON and for empty records, which the branches below rely on. The memo keeps a
  // large result from being parsed again on each render, and `truncated` lets the parser drop a
  // last row that was cut inside quotes.
  const table = useMemo(
    () => (format === 'CSV' && records ? parseCsvPreview(records, truncated) : undefined),
    [format, records, truncated],
  );
  const time = `${formatCount(Math.round(elapsed))} ms`;
  // Parsing stops at MOST_ROWS, so a table of exactly that length may be only the beginning of the
  // result.
  const isLong = table?.rows.length === MOST_ROWS;
  return (
    <>
      {truncated && (
        <InlineNotice variant="warning" title="Results truncated">
          Only the first 10 MB of results are shown. Narrow the query with a WHERE clause or LIMIT, or use
          Athena for large result sets.
        </InlineNotice>
      )}
      <div className="flex shrink-0 items-center gap-x-1 text-muted text-xs">
        <p role="status">
          {table ? `${isLong ? 'First ' : ''}${pluralizeCount(table.rows.length, 'row')} · ${time}` : time}
        </p>
        {records && (
          <CopyButton label="Copy the results" text={records} message="Results copied to clipboard" />
        )}
        {table && <p className="ml-auto">S3 Select names the columns in JSON output only.</p>}
      </div>
      {!records ? (
        <PageState variant="empty" title="The query has succeeded" description="It has found no records." />
      ) : table ? (
        <ResultTable
          columns={Array.from({ length: table.columnCount }, (_, place) => ({
            label: `Column ${place + 1}`,
          }))}
          rows={table.rows}
        />
      ) : (
        <JsonRecords records={records} />
      )}
    </>
  );
}

/**
 * A component of its own, so that `prettyJson` runs for JSON output only; a hook in SelectOutcome
 * couldn't be called conditionally.
 */
function JsonRecords({ records }: { records: string }) {
  const text = useMemo(() => prettyJson(records), [records]);
  return (
    <Suspense fallback={<Skeleton className="min-h-48 flex-1" />}>
      <LazyCodeEditor
        aria-label="Results"
        language="json"
        readOnly
        value={text}
        className="min-h-48 flex-1 overflow-hidden rounded-lg border border-line"
      />
    </Suspense>
  );
}
