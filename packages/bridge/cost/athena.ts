import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** A group of Athena's users, with settings for their queries. */
export interface WorkGroup {
  name: string;
  state?: string | undefined;
  description?: string | undefined;
}

export interface WorkGroupSettings extends WorkGroup {
  /** Where results are written unless a query names another place. */
  resultLocation?: string | undefined;
  /** Whether the group's settings count whatever a query asks for. */
  enforceWorkGroupConfiguration: boolean;
  engineVersion?: string | undefined;
}

/** A run of a query. Times are ISO texts. */
export interface QueryExecution {
  id?: string | undefined;
  query?: string | undefined;
  /** QUEUED, RUNNING, SUCCEEDED, FAILED or CANCELLED. */
  state?: string | undefined;
  stateChangeReason?: string | undefined;
  submissionDateTime?: string | undefined;
  completionDateTime?: string | undefined;
  engineExecutionTimeMs?: number | undefined;
  dataScannedBytes?: number | undefined;
  workGroup?: string | undefined;
  database?: string | undefined;
}

/** One that was asked for by itself, with the place of its results. */
export interface FollowedExecution extends QueryExecution {
  outputLocation?: string | undefined;
}

export interface ResultColumn {
  name: string;
  type: string;
  label: string;
}

/** A cell without a value, which SQL calls NULL, is null. */
export type ResultRow = (string | null)[];

export interface StartQueryRequest {
  region: string;
  queryString: string;
  workGroup?: string | undefined;
  database?: string | undefined;
  catalog?: string | undefined;
  outputLocation?: string | undefined;
}

interface ExecutionRequest {
  region: string;
  queryExecutionId: string;
}

/** Queries in SQL over what many objects hold. */
export const athenaRequests = {
  athenaListWorkGroups: request<{ region: string }, Answer<{ workGroups: WorkGroup[] }>>(
    'athena:listWorkGroups',
    'reads',
  ),
  athenaGetWorkGroup: request<{ region: string; name: string }, Answer<{ workGroup: WorkGroupSettings }>>(
    'athena:getWorkGroup',
    'reads',
  ),
  athenaListDataCatalogs: request<
    { region: string; workGroup?: string | undefined },
    /** `truncated`: there are more catalogs than are listed. */
    Answer<{ catalogs: { name: string; type?: string | undefined }[]; truncated: boolean }>
  >('athena:listDataCatalogs', 'reads'),
  athenaStartQuery: request<StartQueryRequest, Answer<{ queryExecutionId?: string | undefined }>>(
    'athena:startQuery',
    'changes',
  ),
  athenaGetQueryStatus: request<ExecutionRequest, Answer<{ execution: FollowedExecution }>>(
    'athena:getQueryStatus',
    'reads',
  ),
  athenaGetQueryResults: request<
    ExecutionRequest & { nextToken?: string | undefined; maxResults?: number | undefined },
    /** `nextToken` is missing on the last page. */
    Answer<{ columns: ResultColumn[]; rows: ResultRow[]; nextToken?: string | undefined }>
  >('athena:getQueryResults', 'reads'),
  athenaCancelQuery: request<ExecutionRequest, Answer>('athena:cancelQuery', 'stops'),
  /** The newest first. */
  athenaListRecentQueries: request<
    { region: string; workGroup?: string | undefined; maxResults?: number | undefined },
    Answer<{ executions: (QueryExecution & { catalog?: string | undefined })[] }>
  >('athena:listRecentQueries', 'reads'),
};
