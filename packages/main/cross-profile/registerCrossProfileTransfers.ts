import { crossProfileTransferRequests } from '@corvane/bridge/cross-profile/transfers.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answer, answerCoded } from '../answer.ts';
import { registerHandlers } from '../bridge.ts';
import type { BackgroundWork } from '../connections/index.ts';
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
  work.register({
    ...transfers.asOwner('crossProfile', {
      phrase: 'bucket transfers',
      rank: 5,
      outcome: 'Bucket transfers are cancelled, paused ones too.',
    }),
    // Those that wait outlast an end of the program about which nobody was asked.
    suspend: () => (transfers.hasActiveJobs() ? transfers.shutdown() : undefined),
  });
  registerHandlers(
    requests,
    crossProfileTransferRequests,
  )({
    crossProfileTransferPreflight: (request) => transfers.preflight(request),
    crossProfileTransferStart: (request) =>
      answerCoded('Could not start the transfer', async () => ({ job: await transfers.start(request) })),
    crossProfileTransferList: () =>
      answer('Could not read the transfers', () => ({ jobs: transfers.listJobs() })),
    crossProfileTransferGet: (id) =>
      answerCoded('Could not read the transfer', () => transfers.getJob(idOf(id))),
    crossProfileTransferPause: (id) =>
      answerCoded('Could not pause the transfer', () => ({ job: transfers.pause(idOf(id)) })),
    crossProfileTransferResume: (id) =>
      answerCoded('Could not resume the transfer', () => ({ job: transfers.resume(idOf(id)) })),
    crossProfileTransferCancel: (id) =>
      answerCoded('Could not cancel the transfer', async () => ({ job: await transfers.cancel(idOf(id)) })),
    crossProfileTransferRetryFailures: (id) =>
      answerCoded('Could not retry the transfer', async () => ({
        job: await transfers.retryFailures(idOf(id)),
      })),
    crossProfileTransferClearFinished: () =>
      answer('Could not clear the transfers', () => ({ removed: transfers.clearFinished() })),
  });
}
