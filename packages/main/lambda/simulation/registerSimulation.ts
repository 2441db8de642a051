/*
 * Connects three requests of the app to the code that checks, simulates and invokes handlers. Each
 * answer loads its module only when a request comes in, and turns what is thrown there into a
 * failure that the caller can show. Checking and simulating work on source text, while invoking
 * calls a function that is already deployed.
 */
import { codeRequests } from '@corvane/bridge/lambda/code.ts';
import { functionRequests } from '@corvane/bridge/lambda/functions.ts';
import type { RequestRegistry } from '@corvane/shell';
import { messageOf } from '../../errors/messageOf.ts';
import { answer, failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isText, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { LambdaServices } from '../serviceClients.ts';

const { lambdaBuilderCheckCode, lambdaBuilderSimulate } = codeRequests;
const { lambdaBuilderInvoke } = functionRequests;
const trials = { lambdaBuilderCheckCode, lambdaBuilderSimulate, lambdaBuilderInvoke };

/** Answers the requests that try out handlers: on this computer, and where they stand. */
export function registerSimulation(requests: RequestRegistry, services: LambdaServices): void {
  registerHandlers(
    requests,
    trials,
  )(
    logged<typeof trials>({
      lambdaBuilderCheckCode: ({ runtime, code }) =>
        answer('The code could not be checked.', async () => {
          // Counts UTF-16 units, so 2,097,152 characters still pass; runSimulation applies its own
          // limit to bytes.
          requireInput(isText(code) && code.length <= 2 * 1024 * 1024, 'Code must be under 2 MB.');
          const { checkHandlerSyntax } = await import('../packaging/handlerSyntax.ts');
          return { diagnostics: await checkHandlerSyntax(code, String(runtime), services.pythonPath) };
        }),

      async lambdaBuilderSimulate(request) {
        try {
          const { simulateHandler } = await import('./simulateHandler.ts');
          return await simulateHandler(services, request);
        } catch (error) {
          // Bad input, a fault in transpiling or an unreadable object ends up here, before any
          // handler has run. Hence there are no logs and the duration is 0, in the same shape as a
          // failed run.
          return { success: false, error: messageOf(error), logs: [], durationMs: 0 };
        }
      },

      async lambdaBuilderInvoke({ functionName, region, payload }) {
        try {
          const { invokeOnce } = await import('./invokeOnce.ts');
          return await invokeOnce(services, { functionName, region, payload });
        } catch (error) {
          return failureOf(error, 'The function could not be called.');
        }
      },
    }),
  );
}
