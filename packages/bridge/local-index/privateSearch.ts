import { request } from '../declare.ts';

/** Search in the text of objects, without sending it anywhere. */
export const privateSearchRequests = {
  privateSearchPlan: request('privateSearch:plan', 'reads'),
  privateSearchBuild: request('privateSearch:build', 'reads'),
  privateSearchSearch: request('privateSearch:search', 'reads'),
  privateSearchStats: request('privateSearch:stats', 'reads'),
  privateSearchClear: request('privateSearch:clear', 'reads'),
};
