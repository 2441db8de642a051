import { ask, orEmpty, packed, request } from '../declare.ts';

/** The group `costExplorer`: what AWS has billed. */
export const costExplorerRequests = {
  getStatus: ask('costExplorer:getStatus', 'reads'),
  getBucketActualCost: request('costExplorer:getBucketActualCost', 'reads'),
  getS3MonthlyTrend: packed('costExplorer:getS3MonthlyTrend', 'reads', orEmpty),
  listActiveCostAllocationTags: ask('costExplorer:listActiveCostAllocationTags', 'reads'),
};
