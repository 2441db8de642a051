/*
 * Joins the SQL editor, the run and stop buttons, and a lower pane that holds either the outcome
 * of the run or the list of recent queries. The text of the query belongs to the parent, and the
 * run belongs to the hook result passed in as queries; only the choice of pane is kept here.
 * Starting a query turns the pane back to the results. Choosing an earlier query first asks the
 * parent to replace the text, then follows the execution that already exists.
 */
import { Play, Square } from 'lucide-react';
import { useState } from 'react';
import { Button, ModeSwitch, PageState } from '../../ui/index.ts';
import { shortcutLabel } from '../../window/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { QueryOutcome } from './QueryOutcome.tsx';
import { RecentQueries } from './RecentQueries.tsx';
import { SqlEditor } from './SqlEditor.tsx';
import { useAthenaConfig } from './useAthenaConfig.ts';
import type { useQueryRun } from './useQueryRun.ts';

interface Props {
  query: string;
  onChange: (query: string) => void;
  /** Puts another query into the editor; answers whether the user lets it. */
  onReplace: (query: string) => Promise<boolean>;
  queries: ReturnType<typeof useQueryRun>;
  /** Leads to where results are written and the like. */
  onSetUp: () => void;
}

/** Where a query is written and run, and what came of it below. */
export function QueryTab({ query, onChange, onReplace, queries, onSetUp }: Props) {
  // The whole of queries is also spread into QueryOutcome, which takes follow and loading from it.
  const { catalog, run, starting, stopping, follow } = queries;
  const { region, workGroup, database } = useAthenaConfig();
  const isReadOnly = useReadOnlyProfileGuard();
  const [isHistoryShown, setIsHistoryShown] = useState(false);
  // There is no run before the first query, and that counts as not running.
  const isRunning = run?.isRunning ?? false;
  // A query of spaces or line breaks alone counts as empty.
  const canStart = query.trim() !== '' && !isRunning && !isReadOnly;

  // The editor calls this from the keyboard too, where the disabled state of the button does not
  // help, so the condition is checked again here.
  const start = () => {
    if (!canStart) return;
    setIsHistoryShown(false);
    void starting.run(query);
  };

  return (
    <>
      {isReadOnly && <ReadOnlyReason what="running queries" />}
      <SqlEditor
        label="SQL query"
        placeholder={'SELECT * FROM "database"."table" LIMIT 100'}
        query={query}
        onChange={onChange}
        onRun={start}
        className="h-36"
      />
      <div className="flex shrink-0 flex-wrap items-center gap-2">
        {isRunning ? (
          <Button
            variant="outline"
            loading={stopping.isPending}
            onClick={stopping.run}
            disabled={!run?.started}
          >
            <Square aria-hidden />
            Stop
          </Button>
        ) : (
          <Button
            disabled={!canStart}
            loading={starting.isPending}
            title={`Run query (${shortcutLabel('⌘↵')})`}
            onClick={start}
          >
            <Play aria-hidden />
            Run query
          </Button>
        )}
        <p className="wrap-anywhere mr-auto min-w-0 px-1 text-muted text-xs">
          {region} · workgroup {workGroup} · {catalog}.{database}
        </p>
        <ModeSwitch
          label="Below the query"
          modes={{ results: 'Results', recent: 'Recent queries' }}
          mode={isHistoryShown ? 'recent' : 'results'}
          onChange={(mode) => setIsHistoryShown(mode === 'recent')}
        />
      </div>
      {isHistoryShown ? (
        <RecentQueries
          onChoose={async ({ id, query: earlier = '' }) => {
            // If the user keeps the present text, nothing else changes: the list stays open and
            // the run on show is left alone. An earlier query without text arrives here as an
            // empty string.
            if (!(await onReplace(earlier))) return;
            setIsHistoryShown(false);
            // The id names an execution that exists, so it is followed and not started anew. The
            // region is the one now configured, the same that the list is read with.
            void follow(earlier, { region, queryExecutionId: id });
          }}
        />
      ) : run ? (
        <QueryOutcome {...queries} run={run} onSetUp={onSetUp} />
      ) : (
        <PageState
          variant="empty"
          title="No results yet"
          description="What a query finds shows here. Athena charges for what it reads, so name only the columns that you need."
          className="flex-1"
        />
      )}
    </>
  );
}
