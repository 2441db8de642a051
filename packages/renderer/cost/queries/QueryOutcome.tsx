/*
 * Shows the one state of a query run that fits at the moment. The checks go in order: still
 * running, stopped, failed without a single row, and last the table of rows, so each later branch
 * can count on the earlier ones being ruled out. Everything shown comes from the run that is
 * passed in. The component keeps no state and goes back to the caller's hook to follow the same
 * execution again or to load more rows.
 */
import { explainFailure } from '../../failures/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { Button, CopyButton, InlineNotice, NoticeButton, PageState, Spinner } from '../../ui/index.ts';
import { PartitionAdvice } from './PartitionAdvice.tsx';
import { ResultTable } from './ResultTable.tsx';
import type { QueryRun, useQueryRun } from './useQueryRun.ts';

interface Props extends Pick<ReturnType<typeof useQueryRun>, 'follow' | 'loading'> {
  run: QueryRun;
  onSetUp: () => void;
}

/** How the last query goes, and what it has found. */
export function QueryOutcome({ run, follow, loading, onSetUp }: Props) {
  const { query, isRunning, started, execution, problem, columns, rows, nextToken } = run;
  // Before an execution is known, the time falls back to 0, while the scanned bytes stay
  // undefined. The text then counts them as 0, but the partition advice at the end is left out.
  const { state, dataScannedBytes, engineExecutionTimeMs = 0 } = execution ?? {};
  const read = `${formatObjectSize(dataScannedBytes ?? 0)} read`;
  if (isRunning)
    return (
      <p role="status" className="flex items-center gap-2 text-muted">
        <Spinner />
        {state === 'RUNNING'
          ? `Running · ${read}`
          : state === 'SUCCEEDED'
            ? 'Reading the results…'
            : 'Waiting for Athena…'}
      </p>
    );
  // This comes before the look at the problem, so a stopped query is not shown as a failed one
  // even if a problem was recorded too.
  if (state === 'CANCELLED')
    return <InlineNotice title="The query was stopped">What it had read until then is billed.</InlineNotice>;
  // Once some rows have arrived they stay in view, and the problem is told below the table
  // instead.
  if (problem !== undefined && rows.length === 0) {
    const message = explainFailure(problem);
    // An execution that was started and is not FAILED may have its results still to be read.
    // Trying again hands that same execution to follow, and a FAILED one gets no such button.
    const mayPass = started !== undefined && state !== 'FAILED';
    return (
      <InlineNotice
        variant="danger"
        title={mayPass ? 'The results could not be read' : 'The query has failed'}
      >
        <span className="whitespace-pre-wrap">{message}</span>
        {mayPass && <NoticeButton onClick={() => follow(query, started)}>Try again</NoticeButton>}
        {/output location/i.test(message) && (
          <NoticeButton onClick={onSetUp}>Choose where results are written</NoticeButton>
        )}
      </InlineNotice>
    );
  }
  // With 1234 ms the line below ends in "1.2 s". A nextToken means that further rows wait, hence
  // "First" before the count and the button under the table.
  const { outputLocation } = execution ?? {};
  return (
    <>
      <div className="flex shrink-0 flex-wrap items-center gap-x-1 text-muted text-xs">
        <p role="status">
          {nextToken ? 'First ' : ''}
          {pluralizeCount(rows.length, 'row')} · {read} · {(engineExecutionTimeMs / 1000).toFixed(1)} s
        </p>
        {outputLocation && <CopyButton label="Copy the address of the results" text={outputLocation} />}
      </div>
      {columns.length === 0 || rows.length === 0 ? (
        <PageState variant="empty" title="The query has succeeded" description="It has found no rows." />
      ) : (
        <ResultTable columns={columns} rows={rows} />
      )}
      {problem !== undefined && (
        <InlineNotice variant="danger" title="More rows could not be read">
          {explainFailure(problem)}
        </InlineNotice>
      )}
      {nextToken && (
        <Button
          variant="outline"
          size="sm"
          className="w-fit"
          loading={loading.isPending}
          onClick={loading.run}
        >
          Load more rows
        </Button>
      )}
      {dataScannedBytes !== undefined && <PartitionAdvice bytesScanned={dataScannedBytes} query={query} />}
    </>
  );
}
