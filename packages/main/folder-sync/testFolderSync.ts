import { mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { ShellWindow } from '@corvane/shell';
import { TestSession } from '../testSession.ts';
import { storesIn, TestKeyring } from '../testStores.ts';
import { endThreads } from '../testThreads.ts';
import { CancelledUploads, createTransfers, TransferJournal } from '../transfers/index.ts';
import { createWorkbench } from '../workbench/index.ts';
import { FolderSyncEngine } from './run/folderSyncEngine.ts';
import { createSyncEvents } from './run/syncEvents.ts';
import type { FolderSyncServices } from './services.ts';
import { openSyncStore } from './store/syncStore.ts';

/** For tests: a folder that is synced to "copy" in the bucket "photos". */
export class TestFolderSync extends TestSession {
  readonly home = realpathSync(mkdtempSync(join(tmpdir(), 'corvane-sync-')));
  /** The folder that is synced. */
  readonly folder = join(this.home, 'folder');
  /** What was shown on the desktop. */
  readonly notices: string[] = [];
  readonly services: FolderSyncServices;
  readonly store = openSyncStore({
    userDataFolder: this.home,
    onError(message) {
      throw new Error(message);
    },
  });
  readonly engine: FolderSyncEngine;

  constructor(...[keys, endpoint]: ConstructorParameters<typeof TestSession>) {
    super(keys, endpoint);
    mkdirSync(this.folder);
    const shell = {
      ...storesIn(this.home),
      userDataFolder: this.home,
      secureStorage: new TestKeyring(),
      dialogs: {} as never,
      system: {} as never,
      notify: async ({ title, body }: { title: string; body: string }) =>
        void this.notices.push(`${title}. ${body}`),
    };
    const base = {
      ...this,
      shell,
      getMainWindow: () => this.window as unknown as ShellWindow,
      transferJournal: new TransferJournal(shell),
      workbench: createWorkbench(shell, () => 'work'),
    };
    const transfers = createTransfers({
      ...base,
      cancelledUploads: new CancelledUploads(),
      onCliIdentityChanged() {},
    });
    this.work.register(transfers.uploads);
    const endpointConfig = this.clients.getEndpointConfig();
    this.work.updateCredentials({
      credentials: keys,
      authMode: 'accessKey',
      editIdentity: keys.accessKeyId,
      ...(endpointConfig && { endpointConfig }),
    });
    this.services = { ...base, transfers, getMachineId: async () => 'this-computer' };
    this.engine = new FolderSyncEngine(
      this.services,
      this.store,
      createSyncEvents(this.services, this.store),
    );
    this.store.profiles.saveProfile(testProfile(this.folder));
  }

  get profile(): FolderSyncProfile {
    return this.store.profiles.getProfile('photos')!;
  }

  /** Syncs once, and answers what the profile's card says then. */
  async sync(): Promise<Pick<FolderSyncProfile, 'lastSyncStatus' | 'lastSyncError'>> {
    await this.engine.syncProfile('photos', 'asked');
    const { lastSyncStatus, lastSyncError } = this.profile;
    return { lastSyncStatus, lastSyncError };
  }

  write(files: Record<string, string | Buffer>): void {
    for (const [name, content] of Object.entries(files)) {
      const path = join(this.folder, name);
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, content);
    }
  }

  override [Symbol.dispose](): void {
    super[Symbol.dispose]();
    this.store.close();
    void endThreads();
    rmSync(this.home, { recursive: true });
  }
}

function testProfile(localPath: string): FolderSyncProfile {
  return {
    id: 'photos',
    name: 'Photos',
    localPath,
    bucketName: 'photos',
    s3Prefix: 'copy',
    region: 'us-east-1',
    enabled: true,
    autoSync: true,
    excludePatterns: [],
    deleteRemoteOnLocalDelete: true,
    firstRunConfirmed: true,
    lastSyncAt: null,
    lastSyncStatus: null,
    lastSyncError: null,
    accountIdentifier: 'work',
    createdAt: new Date().toISOString(),
  };
}
