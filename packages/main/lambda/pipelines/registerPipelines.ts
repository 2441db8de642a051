/*
 * Connects the two pipeline requests to their work: one reads a bucket's notifications and draws
 * them, the other invokes a function with a test event. Errors thrown on the way become answers
 * with a fallback message, and both handlers are wrapped by `logged`.
 */
import { pipelineRequests } from '@corvane/bridge/lambda/pipelines.ts';
import type { RequestRegistry } from '@corvane/shell';
import { readNotifications } from '../../bucket-settings/index.ts';
import { holdCredentials } from '../../connections/index.ts';
import { answerCoded, failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { LambdaServices } from '../serviceClients.ts';
import { buildPipelineGraph } from './buildPipelineGraph.ts';
import { testFire } from './testFire.ts';

/** Answers where the events of a bucket go, and tries that out. */
export function registerPipelines(requests: RequestRegistry, services: LambdaServices): void {
  registerHandlers(
    requests,
    pipelineRequests,
  )(
    logged<typeof pipelineRequests>({
      zavuPipelinesGet: ({ bucket }) =>
        answerCoded('The notifications of this bucket could not be read.', async () => {
          // Checked inside the callback, so that a missing bucket is answered in the same way as a
          // failed read.
          requireInput(isFilled(bucket), 'Bucket is required');
          const raw = await readNotifications(holdCredentials(services)(), bucket);
          // The graph drops details such as notification ids, so the configuration goes along with
          // it.
          return { graph: buildPipelineGraph(bucket, raw), raw };
        }),

      zavuPipelinesTestFire: (asked) =>
        testFire(services, asked).catch((error) => failureOf(error, 'The function could not be called.')),
    }),
  );
}
