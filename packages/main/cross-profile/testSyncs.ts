import type {
  CrossProfileSyncInput,
  CrossProfileSyncRelationship,
  CrossProfileSyncRun,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { crossProfileSyncRequests } from '@corvane/bridge/cross-profile/syncs.ts';
import { testAccounts } from '../testing/testAccounts.ts';
import { clientOf } from '../testing/testClient.ts';
import { storesIn } from '../testing/testStores.ts';
import { createSavedProfileGuard } from '../workbench/index.ts';
import { registerCrossProfileSyncIPCHandlers } from './registerCrossProfileSyncs.ts';
import { CrossProfileSyncService } from './syncs/crossProfileSyncService.ts';
import { TestTransfers } from './testTransfers.ts';

/** For tests: a program that keeps places of saved accounts alike. */
export class TestSyncs extends TestTransfers {
  isSignedIn = true;
  readonly syncs: CrossProfileSyncService;
  readonly syncApi = clientOf(this.registry, crossProfileSyncRequests);
  /** What was pushed to the window. */
  readonly runs: CrossProfileSyncRun[] = [];

  constructor(options: ConstructorParameters<typeof TestTransfers>[0]) {
    super(options);
    this.syncs = new CrossProfileSyncService({
      shell: { ...storesIn(options.userDataFolder), userDataFolder: options.userDataFolder },
      accountClients: this.accountClients,
      jobsAtWork: this.work,
      transfers: this.transfers,
      assertSavedProfileMutationsAllowed: createSavedProfileGuard(
        this.workbench,
        testAccounts(options.accounts).saved,
      ),
      mayRunScheduled: () => this.isSignedIn,
      emit: (run) => this.runs.push(run),
    });
    registerCrossProfileSyncIPCHandlers(this.registry, this);
  }

  async save(input: CrossProfileSyncInput): Promise<CrossProfileSyncRelationship> {
    const reply = await this.syncApi.crossProfileSyncSaveProfile(input);
    if (!reply.success) throw new Error(reply.error);
    return reply.profile;
  }

  /** Starts a run. */
  async begin(relationshipId: string): Promise<CrossProfileSyncRun> {
    const reply = await this.syncApi.crossProfileSyncStart(relationshipId);
    if (!reply.success) throw new Error(reply.error);
    return reply.run;
  }

  /** Runs a relationship, and answers how that has ended. */
  async run(relationshipId: string): Promise<CrossProfileSyncRun> {
    return await this.ended((await this.begin(relationshipId)).id);
  }

  /** How a run has ended. */
  async ended(id: string): Promise<CrossProfileSyncRun> {
    await this.syncs.waitFor(id);
    return this.syncs.getRun(id);
  }
}
