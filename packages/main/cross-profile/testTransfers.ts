import type {
  CrossProfileTransferJob,
  CrossProfileTransferRequest,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { crossProfileTransferRequests } from '@corvane/bridge/cross-profile/transfers.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { BackgroundWork } from '../connections/index.ts';
import { testAccounts } from '../testing/testAccounts.ts';
import { clientOf } from '../testing/testClient.ts';
import { storesIn } from '../testing/testStores.ts';
import { createSavedProfileGuard, createWorkbench } from '../workbench/index.ts';
import {
  CrossProfileTransferService,
  type CrossProfileTransferServices,
} from './jobs/crossProfileTransferService.ts';
import { registerCrossProfileTransferIPCHandlers } from './registerCrossProfileTransfers.ts';

interface Options extends Pick<CrossProfileTransferServices, 'work'> {
  /** Another program with the same one is its next start. */
  userDataFolder: string;
  accounts: Parameters<typeof testAccounts>[0];
}

/** For tests: a program that transfers objects between saved accounts. */
export class TestTransfers implements AsyncDisposable {
  readonly registry = new RequestRegistry();
  readonly work = new BackgroundWork();
  /** What was pushed to the window. */
  readonly pushed: CrossProfileTransferJob[] = [];
  readonly workbench: ReturnType<typeof createWorkbench>;
  readonly accountClients: ReturnType<typeof testAccounts>['accountClients'];
  readonly transfers: CrossProfileTransferService;
  readonly api = clientOf(this.registry, crossProfileTransferRequests);

  constructor({ userDataFolder, accounts, ...options }: Options) {
    const shell = { ...storesIn(userDataFolder), userDataFolder };
    const { saved, accountClients } = testAccounts(accounts);
    this.accountClients = accountClients;
    this.workbench = createWorkbench(shell, () => null);
    this.transfers = new CrossProfileTransferService({
      shell,
      accountClients,
      mirrors: this.work,
      jobsAtWork: this.work,
      assertSavedProfileMutationsAllowed: createSavedProfileGuard(this.workbench, saved),
      emit: (job) => this.pushed.push(job),
      ...options,
    });
    registerCrossProfileTransferIPCHandlers(this.registry, this);
  }

  /** Starts a transfer. */
  async start(request: CrossProfileTransferRequest): Promise<CrossProfileTransferJob> {
    const reply = await this.api.crossProfileTransferStart(request);
    if (!reply.success) throw new Error(reply.error);
    return reply.job;
  }

  /** How a transfer stands. */
  async find(id: string): Promise<CrossProfileTransferJob | undefined> {
    const reply = await this.api.crossProfileTransferList();
    return reply.success ? reply.jobs.find((job) => job.id === id) : undefined;
  }

  /** Ends all that runs, as the end of the program does. */
  async [Symbol.asyncDispose](): Promise<void> {
    await this.work.suspend();
  }
}
