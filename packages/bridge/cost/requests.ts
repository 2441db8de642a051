import { athenaRequests } from './athena.ts';
import { bucketCostRequests } from './bucketCost.ts';
import { glueRequests } from './glue.ts';
import { multipartWasteRequests } from './multipartWaste.ts';
import { queryRequests } from './queries.ts';
import { storageRequests } from './storage.ts';
import { tableRequests } from './tables.ts';

export const costRequests = {
  ...multipartWasteRequests,
  ...bucketCostRequests,
  ...storageRequests,
  ...queryRequests,
  ...athenaRequests,
  ...glueRequests,
  ...tableRequests,
};
