import { ask, request } from '../declare.ts';

/** CloudFront's functions, signed addresses and logs. */
export const edgeRequests = {
  getInvalidation: request('cloudFront:getInvalidation', 'reads'),
  zavuEdgeListFunctions: request('zavu:edge:listFunctions', 'reads'),
  zavuEdgeGetFunction: request('zavu:edge:getFunction', 'reads'),
  zavuEdgeTestFunction: request('zavu:edge:testFunction', 'reads'),
  zavuEdgeUpdateFunction: request('zavu:edge:updateFunction', 'checked'),
  zavuEdgePublishFunction: request('zavu:edge:publishFunction', 'checked'),
  zavuEdgeListKeyGroups: request('zavu:edge:listKeyGroups', 'reads'),
  zavuDeliveryListDistributions: ask('zavu:delivery:listDistributions', 'reads'),
  zavuDeliveryGetDistribution: request('zavu:delivery:getDistribution', 'reads'),
  zavuDeliveryChoosePrivateKey: ask('zavu:delivery:choosePrivateKey', 'reads'),
  zavuDeliverySign: request('zavu:delivery:sign', 'reads'),
  zavuDeliveryFetchLogs: request('zavu:delivery:fetchLogs', 'reads'),
};
