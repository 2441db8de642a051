/*
 * Runs reviewed plans on request and stops them again. An execute request takes its plan, checks
 * that no other work is in the way at its place in the bucket, and answers only when the sync has
 * ended. A stop request finds the running sync by the id of its plan, so both handlers share one
 * `LocalSyncs`.
 */
import { localSyncRequests } from '@corvane/bridge/two-panes/localSync.ts';
import type { RequestRegistry } from '@corvane/shell';
import { failureOf, refuse } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { placeOf } from '../../s3/places/jobPlaces.ts';
import { refuseMeeting } from '../../s3/places/refuseMeeting.ts';
import { inThousands } from '../../text/inThousands.ts';
import { type LocalSyncServices, LocalSyncs } from './localSyncs.ts';
import { takePlan } from './takePlan.ts';

const { tier4ExecuteLocalS3Sync, tier4StopLocalS3Sync } = localSyncRequests;

/** Answers the window's requests to run a reviewed plan. */
export function registerLocalSync(requests: RequestRegistry, services: LocalSyncServices): void {
  const syncs = new LocalSyncs(services);
  // Registered as background work, so that a logout or the end of the program can stop the syncs.
  services.work.register(syncs);
  registerHandlers(requests, { tier4ExecuteLocalS3Sync, tier4StopLocalS3Sync })(
    logged({
      async tier4ExecuteLocalS3Sync(request) {
        try {
          const sync = takePlan(services.plans, request, services.identity);
          const { bucket, prefix } = sync.bucket;
          // This comes before the run, so a refusal leaves both sides untouched. The plan is
          // already taken by then, and another try needs a new comparison.
          await refuseMeeting(services.work, { takes: [placeOf(services, bucket, prefix)] });
          const { isStopped, ...outcome } = await syncs.run(sync);
          const { failed } = outcome;
          // Failures are told before a stop: a sync that had both is answered with the number of
          // failures.
          if (failed > 0) {
            const error = `${inThousands(failed)} operation(s) failed; successful operations were retained`;
            return { ...outcome, success: false, error };
          }
          if (isStopped)
            return { ...outcome, success: false, error: 'The sync was stopped; what it has done stays' };
          return { ...outcome, success: true };
        } catch (error) {
          return failureOf(error, 'Sync failed');
        }
      },
      // Answers once the abort is signalled; the execute request answers later, when the sync has
      // wound down.
      tier4StopLocalS3Sync: ({ planId }) =>
        syncs.end(planId) ? { success: true } : refuse('This sync does not run any more.', 'NotRunning'),
    }),
  );
}
