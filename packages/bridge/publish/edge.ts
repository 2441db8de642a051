import { ask, request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/**
 * What CloudFront has written down of one request, by its own names for the fields. Of query strings and cookies it only says whether
 * there were any: "…", or "-" for none.
 */
export type DeliveryLogRow = Partial<Record<(typeof logFields)[number], string>>;

export const logFields = [
  'date',
  'time',
  'x-edge-location',
  'sc-status',
  'cs-method',
  'cs-uri-stem',
  'cs-uri-query',
  'cs(Cookie)',
  'x-edge-result-type',
  'x-edge-detailed-result-type',
] as const;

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
  /** The newest first, of the last 24 hours. */
  zavuDeliveryFetchLogs: request<
    { distributionId: string },
    Answer<{ isLogged: boolean; rows: DeliveryLogRow[] }>
  >('zavu:delivery:fetchLogs', 'reads'),
};
