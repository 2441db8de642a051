/*
 * Connects the maintenance requests of the bridge to the functions that do the work. Each handler
 * takes the Region off the input, opens the AWS clients it needs for that Region, and passes the
 * rest on. The shared wrapper checks that a function is named and gives failures a common form, so
 * the handlers hold no error handling of their own.
 */
import { maintenanceRequests } from '@corvane/bridge/lambda/maintenance.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { type HeldAws, holdAws } from '../holdAws.ts';
import type { LambdaServices } from '../serviceClients.ts';
import { readFunctionLogs } from './functionLogs.ts';
import { readFunctionMetrics } from './functionMetrics.ts';
import { readFunctionSettings, updateFunctionSettings } from './functionSettings.ts';
import { readFunctionTriggers } from './functionTriggers.ts';
import { updateFunctionCode } from './updateFunctionCode.ts';

/** Answers how a function at AWS does, and changes it. */
export function registerMaintenance(requests: RequestRegistry, services: LambdaServices): void {
  // Checks the function's name before work runs, so an empty one is refused before a client is
  // asked for. Because holding AWS and the check both happen inside the callback, whatever they
  // throw is answered like a failure of the work itself.
  const answer = <Result extends object>(
    functionNameOrArn: string,
    region: string,
    work: (aws: HeldAws) => Promise<Result>,
  ) =>
    answerCoded('Lambda has failed', async () => {
      const aws = holdAws(services, region);
      requireInput(isFilled(functionNameOrArn), 'A function is required');
      return await work(aws);
    });

  registerHandlers(
    requests,
    maintenanceRequests,
  )(
    logged<typeof maintenanceRequests>({
      // The Region is needed only to choose the clients; the readers get clients already bound to
      // it.
      lambdaBuilderGetFunctionLogs: ({ region, ...asked }) =>
        answer(asked.functionName, region, async (aws) =>
          readFunctionLogs({ lambda: await aws.lambda(), logs: await aws.logs() }, asked),
        ),

      lambdaBuilderGetFunctionMetrics: ({ region, ...asked }) =>
        answer(asked.functionName, region, async (aws) => readFunctionMetrics(await aws.cloudWatch(), asked)),

      // Settings are nested under a key of their own, whereas logs, metrics and triggers put their
      // fields directly into the reply.
      lambdaBuilderGetFunctionSettings: ({ region, functionName }) =>
        answer(functionName, region, async (aws) => ({
          settings: await readFunctionSettings(await aws.lambda(), functionName),
        })),

      lambdaBuilderUpdateFunctionSettings: ({ region, ...change }) =>
        answer(change.functionName, region, async (aws) => {
          // Awaited before the empty result is returned, so success is reported only after AWS has
          // finished the change.
          await updateFunctionSettings(await aws.lambda(), change);
          return {};
        }),

      lambdaBuilderUpdateFunctionCode: ({ region, ...change }) =>
        answer(change.functionName, region, async (aws) => {
          // Comes before the client is asked for, so a request without code never reaches Lambda.
          requireInput(isFilled(change.code), 'No code provided');
          await updateFunctionCode(await aws.lambda(), { ...change, pythonPath: services.pythonPath });
          return {};
        }),

      // This request names its function by functionArn, and the ARN may be that of an alias.
      lambdaBuilderGetFunctionTriggers: ({ region, functionArn }) =>
        answer(functionArn, region, async (aws) =>
          readFunctionTriggers(
            { lambda: await aws.lambda(), eventBridge: await aws.eventBridge() },
            functionArn,
          ),
        ),
    }),
  );
}
