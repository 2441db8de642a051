import type { Api } from '@corvane/bridge/api.ts';
import type {
  FollowedExecution,
  ResultColumn,
  ResultRow,
  StartQueryRequest,
} from '@corvane/bridge/cost/athena.ts';
import { answerOf } from '../../answers/answerOf.ts';

type QueryBridge = Pick<
  Api,
  'athenaStartQuery' | 'athenaGetQueryStatus' | 'athenaGetQueryResults' | 'athenaCancelQuery'
>;

export interface StartedQuery {
  region: string;
  queryExecutionId: string;
}

interface Following {
  /** How often Athena is asked how the query stands before it counts as timed out. */
  maxPolls?: number;
  /** Waits from one question to the next. */
  wait?: () => Promise<unknown>;
  signal?: AbortSignal | undefined;
  onStatus?: (execution: FollowedExecution) => void;
}

interface QueryOutcome {
  executionId: string;
  execution: FollowedExecution;
  columns: ResultColumn[];
  rows: ResultRow[];
}

/** The query has failed or was stopped: nothing of it goes on at Athena. */
class QueryEnded extends Error {}

const pauseOneSecond = () => new Promise((resolve) => setTimeout(resolve, 1000));

/**
 * Runs a query to its end and reads all that it has found. What is given up, by the signal or because it takes too long, is
 * stopped at Athena as well: it would go on at the user's cost.
 */
export async function runAthenaQuery(
  bridge: QueryBridge,
  query: StartQueryRequest,
  { maxPages = 100, maxPolls = 120, ...following }: Following & { maxPages?: number } = {},
): Promise<QueryOutcome> {
  const started = await startAthenaQuery(bridge, query);
  const execution = await untilQueryEnds(bridge, started, { maxPolls, ...following }).catch((error) => {
    if (!(error instanceof QueryEnded)) void bridge.athenaCancelQuery(started).catch(() => {});
    throw error;
  });
  return {
    executionId: started.queryExecutionId,
    execution,
    ...(await readAllResults(bridge, started, maxPages)),
  };
}

export async function startAthenaQuery(
  bridge: Pick<QueryBridge, 'athenaStartQuery'>,
  query: StartQueryRequest,
): Promise<StartedQuery> {
  const missing = 'Athena did not return a query ID';
  const { queryExecutionId } = await answerOf(bridge.athenaStartQuery(query), missing);
  if (!queryExecutionId) throw new Error(missing);
  return { region: query.region, queryExecutionId };
}

/** Answers how the query stood when it had succeeded, and fails with the reason when it has not. */
export async function untilQueryEnds(
  bridge: Pick<QueryBridge, 'athenaGetQueryStatus'>,
  started: StartedQuery,
  { maxPolls = Number.POSITIVE_INFINITY, wait = pauseOneSecond, signal, onStatus }: Following = {},
): Promise<FollowedExecution> {
  for (let poll = 1; ; poll++) {
    signal?.throwIfAborted();
    const { execution } = await answerOf(
      bridge.athenaGetQueryStatus(started),
      'Could not read Athena status',
    );
    onStatus?.(execution);
    const { state, stateChangeReason } = execution;
    if (state === 'SUCCEEDED') return execution;
    if (state === 'FAILED' || state === 'CANCELLED')
      throw new QueryEnded(stateChangeReason || `Athena query ${state.toLowerCase()}`);
    if (poll >= maxPolls) throw new Error('Athena query timed out');
    await wait();
  }
}

async function readAllResults(bridge: QueryBridge, started: StartedQuery, maxPages: number) {
  let columns: ResultColumn[] = [];
  const rows: ResultRow[] = [];
  const tokens = new Set<string>();
  let token: string | undefined;
  for (let count = 0; count < maxPages; count++) {
    const page = await readResultPage(bridge, started, token);
    if (columns.length === 0) columns = page.columns;
    for (const row of page.rows) rows.push(row);
    token = page.nextToken;
    if (!token) return { columns, rows };
    if (tokens.has(token)) throw new Error('Athena returned a repeated result token');
    tokens.add(token);
  }
  throw new Error(`Athena results exceeded ${maxPages} pages`);
}

/** Reads up to 1,000 rows; without a token, the first ones. */
export function readResultPage(
  bridge: Pick<QueryBridge, 'athenaGetQueryResults'>,
  started: StartedQuery,
  nextToken?: string,
) {
  return answerOf(
    bridge.athenaGetQueryResults({ ...started, nextToken, maxResults: 1000 }),
    'Could not read Athena results',
  );
}
