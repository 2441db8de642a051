/*
 * Links the transfer service to background work and to the window. The service is registered as an
 * owner first, together with its lists of half uploads and job places, and then one handler is
 * installed for each transfer request. Except for the preflight, handlers give a wrapper a failure
 * sentence and a callback, so the service is called inside the wrapper. The service keeps the
 * jobs; nothing is stored here.
 */
import { crossProfileTransferRequests } from '@corvane/bridge/cross-profile/transfers.ts';
import type { RequestRegistry } from '@corvane/shell';
import type { BackgroundWork } from '../connections/index.ts';
import { answer, answerCoded } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import { answerGuarded } from './answerGuarded.ts';
import type { CrossProfileTransferService } from './jobs/crossProfileTransferService.ts';

export interface CrossProfileTransferOptions {
  transfers: CrossProfileTransferService;
  work: Pick<BackgroundWork, 'register'>;
}

/** Answers the window's requests to transfer objects between saved accounts. */
export function registerCrossProfileTransferIPCHandlers(
  requests: RequestRegistry,
  { transfers, work }: CrossProfileTransferOptions,
): void {
  // Both lists are functions, so they are read from the service when somebody asks and not once at
  // registration.
  work.register({
    ...transfers.asOwner('crossProfile', {
      phrase: 'bucket transfers',
      rank: 5,
      outcome: 'Bucket transfers can be resumed later.',
    }),
    listHalfUploads: () => transfers.listHalfUploads(),
    listJobPlaces: () => transfers.listJobPlaces(),
  });
  registerHandlers(
    requests,
    crossProfileTransferRequests,
  )({
    // No wrapper here: the window gets what the service answers, and a failure would get no
    // sentence of its own.
    crossProfileTransferPreflight: (request) => transfers.preflight(request),
    crossProfileTransferStart: (request) =>
      answerGuarded('Could not start the transfer', async () => ({ job: await transfers.start(request) })),
    crossProfileTransferList: () =>
      answer('Could not read the transfers', () => ({ jobs: transfers.listJobs() })),
    // The job lookup is returned as it is, not under a job field as in the handlers that start or
    // change a job.
    crossProfileTransferGet: (id) =>
      answerCoded('Could not read the transfer', () => transfers.getJob(String(id))),
    // Pausing answers with what the service returns at once, while resume, cancel and retry wait
    // for the job before they answer.
    crossProfileTransferPause: (id) =>
      answerGuarded('Could not pause the transfer', () => ({ job: transfers.pause(String(id)) })),
    crossProfileTransferResume: (id) =>
      answerGuarded('Could not resume the transfer', async () => ({
        job: await transfers.resume(String(id)),
      })),
    crossProfileTransferCancel: (id) =>
      answerGuarded('Could not cancel the transfer', async () => ({
        job: await transfers.cancel(String(id)),
      })),
    crossProfileTransferRetryFailures: (id) =>
      answerGuarded('Could not retry the transfer', async () => ({
        job: await transfers.retryFailures(String(id)),
      })),
    crossProfileTransferClearFinished: () =>
      answer('Could not clear the transfers', () => ({ removed: transfers.clearFinished() })),
  });
}
