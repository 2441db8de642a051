import { request } from '../declare.ts';

/** Queries of a single object with S3 Select, and of many with Athena. */
export const queryRequests = {
  getObjectInfo: request('getObjectInfo', 'reads'),
  s3Select: request('s3Select', 'reads'),
  athenaListWorkGroups: request('athena:listWorkGroups', 'reads'),
  athenaGetWorkGroup: request('athena:getWorkGroup', 'reads'),
  athenaListDataCatalogs: request('athena:listDataCatalogs', 'reads'),
  athenaStartQuery: request('athena:startQuery', 'changes'),
  athenaGetQueryStatus: request('athena:getQueryStatus', 'reads'),
  athenaGetQueryResults: request('athena:getQueryResults', 'reads'),
  athenaCancelQuery: request('athena:cancelQuery', 'stops'),
  athenaListRecentQueries: request('athena:listRecentQueries', 'reads'),
};
