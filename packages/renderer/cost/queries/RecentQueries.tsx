/*
 * Lists the latest executions of the configured workgroup and hands the chosen one to the caller.
 * RecentQueries reads them through the bridge and leaves the states of loading and failing to
 * SettingReading, which calls its child with the data. QueryList then drops what has no id and
 * draws one button for each query that is left. What choosing means is up to the caller.
 */
import type { QueryExecution } from '@corvane/bridge/cost/athena.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { SettingReading } from '../../bucket-settings/index.ts';
import { useRead } from '../../requests/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { PageState, StatusPill } from '../../ui/index.ts';
import { useAthenaConfig } from './useAthenaConfig.ts';

/**
 * The bridge type lets the id be missing. Here it is required, because a query can be followed
 * only by its id.
 */
type EarlierQuery = QueryExecution & { id: string };

interface Props {
  onChoose: (query: EarlierQuery) => void;
}

/**
 * A state that is not listed, such as CANCELLED, finds no tone here, so the pill gets undefined
 * and tells the state by its text alone.
 */
const tones = { SUCCEEDED: 'good', FAILED: 'bad' } as const;

/** What was asked last in this workgroup. The results of each can be shown again at no cost. */
export function RecentQueries({ onChoose }: Props) {
  const { region, workGroup } = useAthenaConfig();
  // The workgroup is part of the key, so that the list of one is not shown for another.
  const reading = useRead({
    key: ['athenaQueries', workGroup],
    request: () => api.athenaListRecentQueries({ region, workGroup }),
    staleTime: 0,
  });
  return (
    <SettingReading
      reading={reading}
      what="recent queries"
      permission="athena:ListQueryExecutions"
      loadingText="Loading recent queries"
      className="flex min-h-48 flex-1 flex-col"
    >
      {({ executions }) => <QueryList executions={executions} workGroup={workGroup} onChoose={onChoose} />}
    </SettingReading>
  );
}

interface ListProps extends Props {
  executions: readonly QueryExecution[];
  workGroup: string;
}

function QueryList({ executions, workGroup, onChoose }: ListProps) {
  // Executions with a missing or empty id are left out, since the id serves as the key of the list
  // item and is what the caller needs. The type predicate lets the rest pass as EarlierQuery
  // without a cast.
  const queries = executions.filter((execution): execution is EarlierQuery => !!execution.id);
  // This is checked after filtering, so a list in which no execution has an id also counts as
  // empty.
  if (queries.length === 0)
    return (
      <PageState
        variant="empty"
        title="No queries yet"
        description={`Nothing was asked in the workgroup ${workGroup} lately.`}
        className="flex-1"
      />
    );
  return (
    <ul
      aria-label="Recent queries"
      className="min-h-0 flex-1 overflow-y-auto rounded-lg border border-line bg-surface"
    >
      {queries.map((execution) => (
        <li key={execution.id} className="not-last:border-line not-last:border-b">
          <button
            type="button"
            onClick={() => onChoose(execution)}
            className="flex w-full items-center gap-3 px-3 py-2 text-left -outline-offset-2 hover:bg-hover"
          >
            <span className="min-w-0 flex-1">
              <span className="block truncate font-mono text-code">
                {visibleName(onOneLine(execution.query))}
              </span>
              <span className="text-2xs text-muted">
                {execution.submissionDateTime && formatDateTime(execution.submissionDateTime)}
                {execution.dataScannedBytes !== undefined &&
                  ` · ${formatObjectSize(execution.dataScannedBytes)} read`}
              </span>
            </span>
            <StatusPill tone={tones[execution.state as keyof typeof tones]}>
              {execution.state?.toLowerCase()}
            </StatusPill>
          </button>
        </li>
      ))}
    </ul>
  );
}

/**
 * Turns each run of spaces, tabs and line breaks into one space, so that a query fits a truncated
 * row: "SELECT *\n  FROM t" becomes "SELECT * FROM t". A missing query gives an empty string.
 */
export const onOneLine = (query = '') => query.replace(/\s+/g, ' ').trim();
