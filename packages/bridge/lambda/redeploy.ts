import { request } from '../declare.ts';

/** Taking up what stands at AWS: to change it, or to remove it with all that belongs to it. */
export const redeployRequests = {
  lambdaBuilderRedeployEligibility: request('lambdaBuilder:redeployEligibility', 'reads'),
  lambdaBuilderPrepareRedeploy: request('lambdaBuilder:prepareRedeploy', 'reads'),
  lambdaBuilderCleanupWorkflow: request('lambdaBuilder:cleanupWorkflow', 'changes'),
};
