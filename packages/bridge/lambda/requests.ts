/*
 * Gathers the Lambda requests and events that the modules beside it declare into one object each.
 */
import { backfillEvents, backfillRequests } from './backfill.ts';
import { cleanupRequests } from './cleanup.ts';
import { codeRequests } from './code.ts';
import { deploymentEvents, deploymentRequests } from './deployment.ts';
import { deployStepRequests } from './deploySteps.ts';
import { executionRoleRequests } from './executionRoles.ts';
import { functionRequests } from './functions.ts';
import { maintenanceRequests } from './maintenance.ts';
import { pipelineRequests } from './pipelines.ts';
import { redeployRequests } from './redeploy.ts';
import { triggerRequests } from './triggers.ts';

/**
 * The spreads share one flat namespace: if two modules used the same property name, the later one
 * would silently replace the earlier, so names must differ across all of them.
 */
export const lambdaRequests = {
  ...backfillRequests,
  ...cleanupRequests,
  ...codeRequests,
  ...deploymentRequests,
  ...deployStepRequests,
  ...executionRoleRequests,
  ...functionRequests,
  ...maintenanceRequests,
  ...pipelineRequests,
  ...redeployRequests,
  ...triggerRequests,
};

export const lambdaEvents = { ...backfillEvents, ...deploymentEvents };
