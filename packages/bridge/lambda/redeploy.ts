import { request } from '../declare.ts';

/** Taking up what stands at AWS: to change it and bring it back. */
export const redeployRequests = {
  lambdaBuilderRedeployEligibility: request('lambdaBuilder:redeployEligibility', 'reads'),
  lambdaBuilderPrepareRedeploy: request('lambdaBuilder:prepareRedeploy', 'reads'),
};
