/*
 * Answers the requests to plan a restore, to execute it and to rehearse it. The latest plan of
 * each window is kept in memory under its page, and execution accepts it by ID and bucket, so what
 * runs is what was reviewed. A new request for a plan replaces the entry at once, even while an
 * older scan is still going. The recovery drill makes a plan of its own and leaves the kept one
 * alone.
 */
import { randomUUID } from 'node:crypto';
import type { S3Client } from '@aws-sdk/client-s3';
import { restoreEvents, restoreRequests } from '@corvane/bridge/history/restore.ts';
import type { Page, RequestRegistry } from '@corvane/shell';
import type { SignedIn } from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { answerCoded } from '../../requests/answer.ts';
import { push, registerHandlers } from '../../requests/bridge.ts';
import { answerRun } from '../../requests/changeEach.ts';
import { isFilled, readIsoDate, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { placeOf } from '../../s3/places/jobPlaces.ts';
import { type KnowsJobs, refuseMeeting } from '../../s3/places/refuseMeeting.ts';
import { inThousands } from '../../text/inThousands.ts';
import { holdHistoryClient } from '../holdHistoryClient.ts';
import { requireMoment, requireScope } from '../requireScope.ts';
import { SCAN_HARD_CAP } from '../snapshot/scanVersions.ts';
import { describePlan } from './describePlan.ts';
import { executeRestore } from './executeRestore.ts';
import { type FullPlan, planRestore } from './planRestore.ts';
import { runRecoveryDrill } from './runRecoveryDrill.ts';

/**
 * Stored before its plan is ready. Until `plan` is set, an attempt to execute is refused with
 * `PlanUnknown`.
 */
interface AskedPlan {
  planId: string;
  /** The client of who has asked for the plan. */
  client: () => S3Client;
  /** Nothing until it is made. */
  plan?: FullPlan;
}

export interface RestoreServices extends SignedIn {
  work: KnowsJobs;
}

/** Answers the window's requests to bring a bucket back to an earlier moment. */
export function registerRestore(requests: RequestRegistry, services: RestoreServices): void {
  /** The plan that each window has asked for last, until it is executed. */
  const plans = new WeakMap<Page, AskedPlan>();

  const handlers = logged<typeof restoreRequests>({
    timeTravelPlanRestore: (moment, { page }) =>
      answerCoded('Failed to plan restore', async () => {
        // Comes before the entry is replaced, so a malformed request leaves the window's earlier
        // plan usable.
        const time = requireMoment(moment);
        const asked: AskedPlan = { planId: randomUUID(), client: holdHistoryClient(services) };
        plans.set(page, asked);
        // The scan asks here whenever it needs a client. Once the window has asked for another
        // plan, the next call fails and the outdated scan ends early.
        const client = () => {
          requireInput(plans.get(page) === asked, 'Another plan was asked for.', 'PlanReplaced');
          return asked.client();
        };
        // Written to this request's own entry, so a slow scan that still finishes cannot overwrite
        // the plan of a newer request.
        asked.plan = await planRestore(client, moment, time);
        return { ...(await describePlan(asked.plan)), planId: asked.planId };
      }),

    timeTravelExecuteRestore: answerRun(async ({ bucketName, planId, confirm }, { page }) => {
      requireScope({ bucketName });
      requireInput(
        confirm === true,
        'Restore is destructive — pass confirm:true to proceed.',
        'ConfirmationRequired',
      );
      const asked = plans.get(page);
      // `bucketName` is known to be filled by now, so a missing entry or an unfinished plan, which
      // gives undefined here, cannot match.
      requireInput(
        asked?.plan?.bucketName === bucketName && asked.planId === planId,
        'Look at a new plan first, then restore.',
        'PlanUnknown',
      );
      const { plan } = asked;
      asked.client(); // Fails where somebody else has signed in since.
      // A partial scan may have missed newer versions, so its plan can be looked at but not
      // carried out.
      if (plan.truncated) throw truncatedScan();
      // What is to go could be the only copy of an object that is just being moved.
      const keys = [...plan.toDelete, ...plan.toRestore].map(({ key }) => key);
      // The keys are named one by one, so that a running job is compared with what this restore
      // would write and not with the whole bucket.
      await refuseMeeting(services.work, { takes: [placeOf(services, bucketName, '', keys)] });
      // Removed once all checks have passed: a refusal above leaves the plan for another try,
      // while a run that has begun needs a new plan afterwards, even if it fails halfway.
      plans.delete(page);
      // Progress goes to the page that sent the request, which is also the one whose plan is used.
      return await executeRestore(holdHistoryClient(services), plan, (done, total) =>
        push(page, restoreEvents.onTimeTravelRestoreProgress, { bucketName, done, total }),
      );
    }, 'Failed to execute restore'),

    timeTravelRunRecoveryDrill: ({ sampleSize, ...moment }) =>
      answerCoded('Recovery drill failed', async () => {
        // The drill has one message for a missing bucket and a bad time, so it does not go through
        // `requireMoment`.
        const time = readIsoDate(moment.timestamp);
        requireInput(isFilled(moment.bucketName) && time, 'Valid bucketName and timestamp are required');
        // Leaving the size out, or null, gives 20. A numeric string counts as its number: "50"
        // passes, while "" becomes 0 and is refused.
        const size = Number(sampleSize ?? 20);
        requireInput(
          Number.isInteger(size) && size >= 1 && size <= 100,
          'sampleSize must be an integer between 1 and 100',
        );
        const client = holdHistoryClient(services);
        const plan = await planRestore(client, moment, time.getTime());
        // A sample from an incomplete plan would say nothing about the keys that the scan did not
        // reach.
        requireInput(
          !plan.truncated,
          'Recovery drill requires a complete version scan. Narrow the prefix and retry.',
          'ScanTruncated',
        );
        return await runRecoveryDrill(client, plan, size);
      }),
  });
  registerHandlers(requests, restoreRequests)(handlers);
}

const truncatedScan = () =>
  codedError(
    'ScanTruncated',
    `Cannot restore safely: bucket has more than ${inThousands(SCAN_HARD_CAP)} versions in the selected scope. Restore would risk overwriting live data not visible in the partial scan. Narrow the prefix (open Time Travel from inside a subfolder) and try again.`,
  );
