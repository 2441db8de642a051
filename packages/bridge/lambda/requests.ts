import { deploymentEvents, deploymentRequests } from './deployment.ts';
import { functionRequests } from './functions.ts';
import { triggerEvents, triggerRequests } from './triggers.ts';

export const lambdaRequests = {
  ...deploymentRequests,
  ...functionRequests,
  ...triggerRequests,
};

export const lambdaEvents = { ...deploymentEvents, ...triggerEvents };
