import { codeRequests } from './code.ts';
import { deploymentEvents, deploymentRequests } from './deployment.ts';
import { executionRoleRequests } from './executionRoles.ts';
import { functionRequests } from './functions.ts';
import { redeployRequests } from './redeploy.ts';
import { triggerEvents, triggerRequests } from './triggers.ts';

export const lambdaRequests = {
  ...codeRequests,
  ...deploymentRequests,
  ...executionRoleRequests,
  ...functionRequests,
  ...redeployRequests,
  ...triggerRequests,
};

export const lambdaEvents = { ...deploymentEvents, ...triggerEvents };
