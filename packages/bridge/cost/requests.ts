/*
 * Merges the request declarations of eight cost topics into one flat record.
 */
import { athenaRequests } from './athena.ts';
import { bucketCostRequests } from './bucketCost.ts';
import { bucketMetricsRequests } from './bucketMetrics.ts';
import { glueRequests } from './glue.ts';
import { multipartWasteRequests } from './multipartWaste.ts';
import { queryRequests } from './queries.ts';
import { storageClassRequests } from './storageClass.ts';
import { tableRequests } from './tables.ts';

/**
 * Names must differ between topics: a later spread silently replaces an earlier member of the same
 * name.
 */
export const costRequests = {
  ...multipartWasteRequests,
  ...bucketCostRequests,
  ...bucketMetricsRequests,
  ...storageClassRequests,
  ...queryRequests,
  ...athenaRequests,
  ...glueRequests,
  ...tableRequests,
};
