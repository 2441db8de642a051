/*
 * Plays Athena from memory: the returned `answers` entry matches the service, and its reply picks
 * a handler by operation name and passes it the parsed JSON body. Starting a query notes its text
 * in `queries`, for the test to read, and an entry in `executions`, which the later calls look up
 * by id. No SQL is run, so a query counts as succeeded from its start.
 */
import type { Answer } from '../aws/index.ts';

interface Execution {
  id: string;
  query: string;
  state: 'SUCCEEDED' | 'CANCELLED';
  submitted: number;
}

interface Results {
  columns: string[];
  rows: (string | undefined)[][];
}

/** How many rows a page of this Athena has, the one with the names of the columns among them. */
const pageSize = 1000;

/** An Athena for `startLocalAws({ answers })`, which answers every query with the same rows. */
export function localAthena({ columns, rows }: Results): { answers: Answer[]; queries: string[] } {
  // Newest first. Nothing is ever removed, so the length gives unused ids: `query-1`, `query-2`
  // and so on.
  const executions: Execution[] = [];
  const queries: string[] = [];
  const group = {
    Name: 'primary',
    State: 'ENABLED',
    Configuration: { ResultConfiguration: { OutputLocation: 's3://query-results/' } },
  };
  const describe = ({ id, query, state, submitted }: Execution) => ({
    QueryExecutionId: id,
    Query: query,
    Status: { State: state, SubmissionDateTime: submitted / 1000 },
    Statistics: { DataScannedInBytes: 52_428_800, EngineExecutionTimeInMillis: 1234 },
    ResultConfiguration: { OutputLocation: `s3://query-results/${id}.csv` },
    WorkGroup: group.Name,
  });
  const find = (wanted: unknown) => executions.find(({ id }) => id === wanted)!;
  // Row 0 holds the column names, so 1,000 rows of data already need a second page. An undefined
  // value vanishes in JSON and leaves an empty cell object.
  const all = [columns, ...rows].map((row) => ({ Data: row.map((VarCharValue) => ({ VarCharValue })) }));

  const operations: Record<string, (input: Record<string, unknown>) => object> = {
    ListWorkGroups: () => ({ WorkGroups: [group] }),
    GetWorkGroup: () => ({ WorkGroup: group }),
    ListDataCatalogs: () => ({ DataCatalogsSummary: [{ CatalogName: 'AwsDataCatalog', Type: 'GLUE' }] }),
    StartQueryExecution({ QueryString }) {
      const id = `query-${executions.length + 1}`;
      queries.push(String(QueryString));
      executions.unshift({ id, query: String(QueryString), state: 'SUCCEEDED', submitted: Date.now() });
      return { QueryExecutionId: id };
    },
    StopQueryExecution({ QueryExecutionId }) {
      find(QueryExecutionId).state = 'CANCELLED';
      return {};
    },
    GetQueryExecution: ({ QueryExecutionId }) => ({ QueryExecution: describe(find(QueryExecutionId)) }),
    GetQueryResults({ NextToken = '0' }) {
      // The token is the index of the next row. With 2,500 rows of data, pages start at 0, 1000
      // and 2000, and the last has no token.
      const start = Number(NextToken);
      const end = start + pageSize;
      return {
        ResultSet: {
          ResultSetMetadata: { ColumnInfo: columns.map((Name) => ({ Name, Type: 'varchar' })) },
          Rows: all.slice(start, end),
        },
        ...(end < all.length && { NextToken: `${end}` }),
      };
    },
    ListQueryExecutions: () => ({ QueryExecutionIds: executions.map(({ id }) => id) }),
    BatchGetQueryExecution: () => ({ QueryExecutions: executions.map(describe) }),
  };
  const reply: Answer['reply'] = ({ operation = '' }, body) =>
    Response.json(operations[operation]!(JSON.parse(body)));
  return { answers: [{ match: { service: 'athena' }, reply }], queries };
}
