/*
 * Connects the window's three backfill requests to one shared `Backfills`, so that a cancel finds
 * what an earlier start began. The same instance is registered as background work, which lets the
 * app describe what is still running. Errors thrown in a handler are turned into an answer by
 * `answerCoded`.
 */
import { backfillRequests } from '@corvane/bridge/lambda/backfill.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { LambdaServices } from '../serviceClients.ts';
import { Backfills } from './backfills.ts';

/** Sends functions the objects that were there before their triggers. */
export function registerBackfill(requests: RequestRegistry, services: LambdaServices): void {
  const backfills = new Backfills(services);
  services.work.register(backfills);
  registerHandlers(
    requests,
    backfillRequests,
  )(
    logged<typeof backfillRequests>({
      lambdaBuilderPreviewBackfill: (scope) =>
        answerCoded('The objects could not be listed.', () => backfills.preview(scope)),

      lambdaBuilderStartBackfill: (asked) =>
        answerCoded('The backfill could not begin.', () => {
          // Not awaited, as it returns once the run has begun. `started` therefore says nothing
          // about how the backfill ends.
          backfills.start(asked);
          return { started: true as const };
        }),

      lambdaBuilderCancelBackfill: ({ backfillId }) =>
        answerCoded('The backfill could not be stopped.', () => {
          backfills.cancel(backfillId);
          return {};
        }),
    }),
  );
}
