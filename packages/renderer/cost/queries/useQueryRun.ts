import type { FollowedExecution, ResultColumn, ResultRow } from '@corvane/bridge/cost/athena.ts';
import { useEffect, useRef, useState } from 'react';
import { ReviewDeclined, useChange, useSingleFlight } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';
import { readResultPage, type StartedQuery, startAthenaQuery, untilQueryEnds } from './runAthenaQuery.ts';
import { separateCells } from './separateCells.ts';
import { useAthenaConfig } from './useAthenaConfig.ts';

/** A query that was run, as far as it is known how that went. */
export interface QueryRun {
  query: string;
  isRunning: boolean;
  /** Missing while Athena has not taken it. */
  started?: StartedQuery;
  execution?: FollowedExecution;
  problem?: unknown;
  columns: ResultColumn[];
  rows: ResultRow[];
  /** There are more rows. */
  nextToken?: string | undefined;
}

/**
 * Runs queries, one at a time, and reads what they find. A query goes on at Athena when the screen is left. Tables are looked
 * for in the catalog that the user has set, unless another is given.
 */
export function useQueryRun(givenCatalog?: string) {
  const { region, workGroup, resultLocation, database, ...config } = useAthenaConfig();
  const catalog = givenCatalog ?? config.catalog;
  const { push } = useToast();
  const [run, setRun] = useState<QueryRun>();
  const following = useRef(new AbortController());
  useEffect(() => () => following.current.abort(), []);

  const start = useChange({
    request: (queryString: string) =>
      startAthenaQuery(api, {
        region,
        queryString,
        workGroup,
        database,
        catalog,
        outputLocation: resultLocation,
      }),
    name: 'Query',
    review: () => ({
      operation: 'athena-query',
      region,
      resource: `${catalog}.${database}`,
      details: [
        `Workgroup: ${workGroup}`,
        resultLocation
          ? `Results are written to ${resultLocation}`
          : 'The workgroup decides where results are written',
      ],
    }),
    touches: () => [['athenaQueries']],
  });

  /** Shows how a query goes on, and the first of its rows. */
  const follow = async (query: string, started: StartedQuery) => {
    following.current.abort();
    following.current = new AbortController();
    const { signal } = following.current;
    const show = (news: Partial<QueryRun>) => {
      if (!signal.aborted) setRun((shown) => ({ ...shown!, ...news }));
    };
    setRun({ query, isRunning: true, started, columns: [], rows: [] });
    try {
      await untilQueryEnds(api, started, { signal, onStatus: (execution) => show({ execution }) });
      show({ isRunning: false, ...(await readRows(started)) });
    } catch (problem) {
      show({ isRunning: false, problem });
    }
  };

  const starting = useSingleFlight(async (query: string) => {
    try {
      void follow(query, await start(query));
    } catch (problem) {
      if (problem instanceof ReviewDeclined) return;
      following.current.abort();
      setRun({ query, isRunning: false, problem, columns: [], rows: [] });
    }
  });

  const stopping = useSingleFlight(async () => {
    const { started } = run!;
    const reply = await api.athenaCancelQuery(started!);
    if (!reply.success) push({ variant: 'error', title: 'The query was not stopped', message: reply.error });
  });

  const loading = useSingleFlight(async () => {
    const { signal } = following.current;
    const { started, nextToken } = run!;
    let more: Partial<QueryRun>;
    try {
      const page = await readRows(started!, nextToken);
      more = { rows: [...run!.rows, ...page.rows], nextToken: page.nextToken, problem: undefined };
    } catch (problem) {
      more = { problem };
    }
    if (!signal.aborted) setRun((shown) => ({ ...shown!, ...more }));
  });

  return { catalog, run, follow, starting, stopping, loading };
}

async function readRows(started: StartedQuery, token?: string) {
  const { columns, rows, nextToken } = await readResultPage(api, started, token);
  return { columns, rows: rows.map((row) => separateCells(row, columns)), nextToken };
}
