/*
 * Starts Athena queries and reads back how they stand, turning the SDK's capitalized fields into
 * those of the bridge. A start gives the id by which readExecution later finds the query, and the
 * recent list takes two calls, first for ids and then for details. Both readers share
 * describeExecution and add the fields that only they report.
 */
import type { Athena, QueryExecution as Execution } from '@aws-sdk/client-athena';
import type { QueryExecution, StartQueryRequest } from '@corvane/bridge/cost/athena.ts';
import { numberWithin } from '../../requests/inputs.ts';

export async function startQuery(athena: Athena, query: StartQueryRequest) {
  const { queryString, workGroup, database, catalog, outputLocation } = query;
  // Empty strings are left out as well as undefined, since spreading either adds nothing. The
  // context is sent only when a database or a catalog is given, and then holds just what was
  // given.
  const { QueryExecutionId } = await athena.startQueryExecution({
    QueryString: queryString,
    ...(workGroup && { WorkGroup: workGroup }),
    ...((database || catalog) && {
      QueryExecutionContext: {
        ...(database && { Database: database }),
        ...(catalog && { Catalog: catalog }),
      },
    }),
    ...(outputLocation && { ResultConfiguration: { OutputLocation: outputLocation } }),
  });
  return { queryExecutionId: QueryExecutionId };
}

export async function readExecution(athena: Athena, QueryExecutionId: string) {
  const { QueryExecution: execution = {} } = await athena.getQueryExecution({ QueryExecutionId });
  return {
    execution: {
      ...describeExecution(execution),
      outputLocation: execution.ResultConfiguration?.OutputLocation,
    },
  };
}

/**
 * Keeps the page size a whole number from 1 to 50: 0 becomes 1, 7.9 becomes 7 and 500 becomes 50.
 */
const recentCount = numberWithin(1, 50, Math.floor);

export async function listRecentExecutions(
  athena: Athena,
  { workGroup, maxResults }: { workGroup?: string | undefined; maxResults?: number | undefined },
) {
  const { QueryExecutionIds = [] } = await athena.listQueryExecutions({
    MaxResults: recentCount(maxResults, 25),
    ...(workGroup && { WorkGroup: workGroup }),
  });
  // Without ids there is nothing to look up, so the second request is skipped.
  if (QueryExecutionIds.length === 0) return { executions: [] };
  const { QueryExecutions = [] } = await athena.batchGetQueryExecution({ QueryExecutionIds });
  // An execution without a submission time counts as 0 and so sorts last, as the newest come
  // first.
  const submitted = ({ Status }: Execution) => Status?.SubmissionDateTime?.getTime() ?? 0;
  return {
    executions: QueryExecutions.toSorted((one, other) => submitted(other) - submitted(one)).map(
      (execution) => ({
        ...describeExecution(execution),
        catalog: execution.QueryExecutionContext?.Catalog,
      }),
    ),
  };
}

/**
 * Absent parts stay undefined instead of failing, and dates become ISO strings.
 */
function describeExecution(execution: Execution): QueryExecution {
  const { Status, Statistics, QueryExecutionContext } = execution;
  return {
    id: execution.QueryExecutionId,
    query: execution.Query,
    state: Status?.State,
    stateChangeReason: Status?.StateChangeReason,
    submissionDateTime: Status?.SubmissionDateTime?.toISOString(),
    completionDateTime: Status?.CompletionDateTime?.toISOString(),
    engineExecutionTimeMs: Statistics?.EngineExecutionTimeInMillis,
    dataScannedBytes: Statistics?.DataScannedInBytes,
    workGroup: execution.WorkGroup,
    database: QueryExecutionContext?.Database,
  };
}
