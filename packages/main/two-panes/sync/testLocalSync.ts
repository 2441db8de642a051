import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { Client } from '@corvane/bridge/declare.ts';
import type { SyncMode } from '@corvane/bridge/two-panes/localSync.ts';
import { twoPaneRequests } from '@corvane/bridge/two-panes/requests.ts';
import type { ShellWindow } from '@corvane/shell';
import { clientOf } from '../../testClient.ts';
import { TestSession } from '../../testSession.ts';
import { storesIn, TestKeyring } from '../../testStores.ts';
import { CancelledUploads, createTransfers, TransferJournal } from '../../transfers/index.ts';
import { registerTwoPanes } from '../registerTwoPanes.ts';

/** For tests: a folder beside the bucket "photos", with real uploads and downloads between them. */
export class TestLocalSync extends TestSession {
  readonly api: Client<typeof twoPaneRequests>;
  readonly folder = realpathSync(mkdtempSync(join(tmpdir(), 'corvane-sync-')));
  readonly userDataFolder = mkdtempSync(join(tmpdir(), 'corvane-data-'));
  readonly transfers: ReturnType<typeof createTransfers>;
  readonly journal: TransferJournal;

  constructor(...[keys, endpoint]: ConstructorParameters<typeof TestSession>) {
    super(keys, endpoint);
    const { clients, session, identity, network, work, userDataFolder } = this;
    const stores = storesIn(userDataFolder);
    this.journal = new TransferJournal(stores);
    const options = {
      clients,
      session,
      identity,
      network,
      work,
      getMainWindow: () => this.window as unknown as ShellWindow,
      shell: { ...stores, userDataFolder, secureStorage: new TestKeyring(), dialogs: {} as never },
    };
    this.transfers = createTransfers({
      ...options,
      transferJournal: this.journal,
      cancelledUploads: new CancelledUploads(),
      workbench: { getProfileName: () => null, profiles: { check: () => ({ allowed: true }) } as never },
      onCliIdentityChanged() {},
    });
    work.register(this.transfers.uploads);
    const endpointConfig = clients.getEndpointConfig();
    work.updateCredentials({
      credentials: keys,
      authMode: 'accessKey',
      editIdentity: keys.accessKeyId,
      ...(endpointConfig && { endpointConfig }),
    });
    registerTwoPanes(this.registry, { ...options, transfers: this.transfers });
    this.api = clientOf(this.registry, twoPaneRequests);
  }

  /** Writes a file of the folder. */
  write(name: string, content: string | Buffer): string {
    const path = join(this.folder, name);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, content);
    return path;
  }

  /** The files of the folder by their paths, with their content. */
  files(): Record<string, string> {
    const entries = readdirSync(this.folder, { recursive: true, withFileTypes: true });
    const paths = entries
      .filter((entry) => entry.isFile())
      .map(({ parentPath, name }) => join(parentPath, name));
    return Object.fromEntries(
      paths.map((path) => [path.slice(this.folder.length + 1), readFileSync(path, 'utf8')]),
    );
  }

  /** Compares both sides as they are now, and answers the id of the plans. */
  async review(source: 'folder' | 'bucket'): Promise<string> {
    const localIsSource = source === 'folder';
    const found = await this.api.tier4CompareLocalS3({
      localPath: this.folder,
      bucket: 'photos',
      localIsSource,
    });
    if (!found.success) throw new Error(found.error);
    return found.planId;
  }

  execute(planId: string, mode: SyncMode = 'mirror') {
    return this.api.tier4ExecuteLocalS3Sync({ planId, mode, confirm: true });
  }

  override [Symbol.dispose](): void {
    super[Symbol.dispose]();
    rmSync(this.folder, { recursive: true });
    rmSync(this.userDataFolder, { recursive: true });
  }
}
