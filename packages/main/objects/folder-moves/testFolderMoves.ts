import type { Client } from '@corvane/bridge/declare.ts';
import type { PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import { folderMoveRequests } from '@corvane/bridge/objects/folderMoves.ts';
import type { ShellWindow } from '@corvane/shell';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { storesIn } from '../../testing/testStores.ts';
import type { PrefixMoveServices } from './jobs/prefixMoveService.ts';
import { registerPrefixMoveIPCHandlers } from './registerFolderMoves.ts';

interface Options extends Pick<PrefixMoveServices, 'createMover' | 'pageSize'> {
  /** Another program with the same folder is the first one's next start. */
  userDataFolder: string;
  keys: ConstructorParameters<typeof TestSession>[0];
}

/** For tests: a program that moves folders, three objects to a page unless told otherwise. */
export class TestFolderMoves extends TestSession implements AsyncDisposable {
  readonly api: Client<typeof folderMoveRequests> = clientOf(
    this.registry,
    folderMoveRequests,
    this.window.page,
  );

  constructor({ userDataFolder, keys, ...options }: Options) {
    super(keys);
    registerPrefixMoveIPCHandlers(this.registry, {
      ...this,
      pageSize: 3,
      ...options,
      shell: { ...storesIn(userDataFolder), userDataFolder },
      getMainWindow: () => this.window as unknown as ShellWindow,
      mayChange: () => true,
    });
  }

  /** Reviews a move, and answers the name of the plan. */
  async plan(bucketName: string, sourcePrefix: string, destinationPrefix: string): Promise<string> {
    const reply = await this.api.prefixMovePlan({ bucketName, sourcePrefix, destinationPrefix });
    if (!reply.success) throw new Error(reply.error);
    return reply.plan.id;
  }

  /** Reviews and starts a move. */
  async start(...folders: Parameters<TestFolderMoves['plan']>): Promise<PrefixMoveJob> {
    const reply = await this.api.prefixMoveStart({ planId: await this.plan(...folders), confirm: true });
    if (!reply.success) throw new Error(reply.error);
    return reply.job;
  }

  /** How a move stands. */
  async find(id: string): Promise<PrefixMoveJob | undefined> {
    const reply = await this.api.prefixMoveList();
    return reply.success ? reply.jobs.find((job) => job.id === id) : undefined;
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.work.stop();
    this[Symbol.dispose]();
  }
}
