/*
 * Connects the window's Lambda requests to their handlers. The program is widened into one
 * services object, with AWS clients and a package stash, which is handed to each registration in
 * turn. The one request handled here lists the functions of a region: it checks the endpoint and
 * the region before it loads the module that does the listing.
 */
import { functionRequests } from '@corvane/bridge/lambda/functions.ts';
import type { RequestRegistry } from '@corvane/shell';
import { checkAwsRegionName, holdCredentials } from '../connections/index.ts';
import { answer } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import { requireInput } from '../requests/inputs.ts';
import { logged } from '../requests/loggedHandlers.ts';
import { registerBackfill } from './backfill/registerBackfill.ts';
import { registerCleanup } from './cleanup/registerCleanup.ts';
import { PackageStash } from './deploy/packageStash.ts';
import { registerDeployment } from './deploy/registerDeployment.ts';
import { registerInspection } from './inspection/registerInspection.ts';
import { registerMaintenance } from './maintenance/registerMaintenance.ts';
import { registerPipelines } from './pipelines/registerPipelines.ts';
import { registerRedeploy } from './redeploy/registerRedeploy.ts';
import { registerRoles } from './roles/registerRoles.ts';
import { createServiceClients, type LambdaProgram, type LambdaServices } from './serviceClients.ts';
import { registerSimulation } from './simulation/registerSimulation.ts';
import { registerDeploySteps } from './steps/registerDeploySteps.ts';
import { registerTriggers } from './triggers/registerTriggers.ts';

/**
 * Picked out by name, so that registerFunctionList registers this request alone, whatever else
 * functionRequests holds.
 */
const { tier4ListLambdaFunctions } = functionRequests;

/** Answers what the window asks about functions, on this computer and at AWS. */
export function registerLambda(requests: RequestRegistry, program: LambdaProgram): void {
  // Built once per call and shared by all registrations. The stash has to be the same object for
  // redeploying and deploying: a package put there while a function is loaded is asked for by its
  // id when the function is deployed again.
  const services: LambdaServices = {
    ...program,
    aws: createServiceClients(program.clients),
    stash: new PackageStash(),
  };
  registerFunctionList(requests, services);
  registerDeployment(requests, services);
  registerBackfill(requests, services);
  registerCleanup(requests, services);
  registerDeploySteps(requests, services);
  registerMaintenance(requests, services);
  registerPipelines(requests, services);
  registerRedeploy(requests, services);
  registerRoles(requests, services);
  registerTriggers(requests, services);
  registerInspection(requests, services);
  registerSimulation(requests, services);
}

function registerFunctionList(requests: RequestRegistry, services: LambdaServices): void {
  registerHandlers(requests, { tier4ListLambdaFunctions })(
    logged({
      tier4ListLambdaFunctions: ({ region }) =>
        answer('The functions could not be listed.', async () => {
          // The same getClient serves the endpoint check and the listing, so both work with the
          // credentials held here.
          const getClient = holdCredentials(services);
          // This throws before the import and the listing, so a custom endpoint ends the request
          // without a call to Lambda.
          requireInput(
            !getClient().config.isCustomEndpoint,
            'Lambda is unavailable while an S3-compatible endpoint is active.',
          );
          checkAwsRegionName(region);
          // The client of Lambda is of no use to the start of the program.
          const { listFunctions } = await import('./listFunctions.ts');
          return { functions: await listFunctions(services, region, getClient) };
        }),
    }),
  );
}
