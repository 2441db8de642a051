import type { Client } from '@corvane/bridge/declare.ts';
import type { FolderMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import { folderMoveRequests } from '@corvane/bridge/objects/folderMoves.ts';
import { clientOf } from '../../testClient.ts';
import { TestSession } from '../../testSession.ts';
import { storesIn } from '../../testStores.ts';
import { type FolderMoveOptions, registerPrefixMoveIPCHandlers } from './registerFolderMoves.ts';

/** For tests: what the window has for moves of folders, over a session. Another one in the same folder is the next start. */
export class TestFolderMoves extends TestSession {
  readonly api: Client<typeof folderMoveRequests> = clientOf(
    this.registry,
    folderMoveRequests,
    this.window.page,
  );

  constructor(
    userDataFolder: string,
    createMover: FolderMoveOptions['createMover'],
    ...signIn: ConstructorParameters<typeof TestSession>
  ) {
    super(...signIn);
    registerPrefixMoveIPCHandlers(this.registry, {
      ...this,
      ...(createMover && { createMover }),
      shell: { ...storesIn(userDataFolder), userDataFolder },
      getMainWindow: () => this.window as ReturnType<FolderMoveOptions['getMainWindow']>,
    });
  }

  /** Reviews and starts a move. */
  async start(bucketName: string, sourcePrefix: string, destinationPrefix: string): Promise<FolderMoveJob> {
    const planned = await this.api.prefixMovePlan({ bucketName, sourcePrefix, destinationPrefix });
    if (!planned.success) throw new Error(planned.error);
    const started = await this.api.prefixMoveStart({ planId: planned.plan.id, confirm: true });
    if (!started.success) throw new Error(started.error);
    return started.job;
  }

  async list(): Promise<FolderMoveJob[]> {
    const reply = await this.api.prefixMoveList();
    if (!reply.success) throw new Error(reply.error);
    return reply.jobs;
  }
}
