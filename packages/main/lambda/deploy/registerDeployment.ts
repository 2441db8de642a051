/*
 * Connects the window's requests for preflight, rehearsal and deploy to the code that does them.
 * The settings are checked first in all three, and failures come back as answers instead of being
 * thrown at the window. Preflight and deploy share one object, whereas a rehearsal runs apart from
 * it.
 */
import { deploymentEvents, deploymentRequests } from '@corvane/bridge/lambda/deployment.ts';
import type { RequestRegistry } from '@corvane/shell';
import { messageOf } from '../../errors/messageOf.ts';
import { answerCoded, refuse } from '../../requests/answer.ts';
import { push, registerHandlers } from '../../requests/bridge.ts';
import { isFilled } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { LambdaServices } from '../serviceClients.ts';
import { requireDeployParams } from './deployInput.ts';
import { Deployments } from './deployments.ts';
import { rehearseDeployment } from './rehearsal/rehearseDeployment.ts';

/** Answers the window's requests to bring functions to AWS. */
export function registerDeployment(requests: RequestRegistry, services: LambdaServices): void {
  // One instance for all requests, which is also registered with the work of the services.
  const deployments = new Deployments(services);
  services.work.register(deployments);
  const handlers = logged<typeof deploymentRequests>({
    lambdaBuilderPreflight: (params, { page }) =>
      answerCoded('The deployment could not be reviewed', async () => {
        requireDeployParams(params);
        return await deployments.review(params, page);
      }),

    async lambdaBuilderRehearseDeployment({ simulateRollbackFailure, ...params }) {
      try {
        requireDeployParams(params);
        // The rehearsal gets a package that was stashed earlier put in here, so an expired one is
        // refused before anything runs.
        const resolved = services.stash.withResolvedRedeployPackage(params);
        return await rehearseDeployment(resolved, simulateRollbackFailure === true);
      } catch (error) {
        return refuse(messageOf(error));
      }
    },

    async lambdaBuilderDeployWorkflow(request, { page }) {
      const { deployId } = request;
      try {
        requireDeployParams(request);
        return await deployments.deploy(request, page, (step) => {
          // Progress carries the id of its deploy. Without an id none is pushed, and the result
          // alone tells the outcome.
          if (isFilled(deployId))
            push(page, deploymentEvents.onLambdaBuilderDeployProgress, { deployId, ...step });
        });
      } catch (error) {
        // A failure here has the form of a deploy result, with empty progress, not that of a
        // refusal.
        return { success: false, error: messageOf(error), progress: [] };
      }
    },
  });
  registerHandlers(requests, deploymentRequests)(handlers);
}
