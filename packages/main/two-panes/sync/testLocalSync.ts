import { createHash, randomUUID } from 'node:crypto';
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { ListObjectsV2Command, type S3Client } from '@aws-sdk/client-s3';
import type { Client } from '@corvane/bridge/declare.ts';
import {
  localSyncRequests,
  type SyncItem,
  type SyncMode,
  type SyncRow,
} from '@corvane/bridge/two-panes/localSync.ts';
import type { ShellWindow } from '@corvane/shell';
import { plainMd5FromETag } from '../../eTags.ts';
import { clientOf } from '../../testClient.ts';
import { TestSession } from '../../testSession.ts';
import { storesIn, TestKeyring } from '../../testStores.ts';
import { CancelledUploads, createTransfers, TransferJournal } from '../../transfers/index.ts';
import { LockedSyncPlans } from '../lockedSyncPlans.ts';
import { registerLocalSync } from './registerLocalSync.ts';

/** For tests: a folder beside the bucket "photos", with real uploads and downloads between them. */
export class TestLocalSync extends TestSession {
  readonly folder = realpathSync(mkdtempSync(join(tmpdir(), 'corvane-sync-')));
  readonly plans = new LockedSyncPlans();
  readonly api: Client<typeof localSyncRequests>;
  readonly transfers: ReturnType<typeof createTransfers>;
  readonly journal: TransferJournal;
  readonly #userDataFolder: string;

  constructor(
    keys: ConstructorParameters<typeof TestSession>[0],
    endpoint?: string,
    userDataFolder = mkdtempSync(join(tmpdir(), 'corvane-data-')),
  ) {
    super(keys, endpoint);
    this.#userDataFolder = userDataFolder;
    const stores = storesIn(userDataFolder);
    this.journal = new TransferJournal(stores);
    const options = {
      clients: this.clients,
      session: this.session,
      identity: this.identity,
      network: this.network,
      work: this.work,
      getMainWindow: () => this.window as unknown as ShellWindow,
      transferJournal: this.journal,
    };
    this.transfers = createTransfers({
      ...options,
      cancelledUploads: new CancelledUploads(),
      workbench: { getProfileName: () => null, profiles: { check: () => ({ allowed: true }) } as never },
      shell: { ...stores, userDataFolder, secureStorage: new TestKeyring(), dialogs: {} as never },
      onCliIdentityChanged() {},
    });
    this.work.register(this.transfers.uploads);
    this.work.updateCredentials({
      credentials: keys,
      authMode: 'accessKey',
      editIdentity: keys.accessKeyId,
      ...(endpoint && { endpointConfig: this.clients.getEndpointConfig()! }),
    });
    registerLocalSync(this.registry, {
      ...options,
      transfers: this.transfers,
      plans: this.plans,
      shell: { dialogs: {} as never },
    });
    this.api = clientOf(this.registry, localSyncRequests);
  }
  /** Writes a file of the folder. */
  write(name: string, content: string | Buffer): string {
    const path = join(this.folder, name);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, content);
    return path;
  }

  /** What the folder holds, by the paths; of folders without anything the path with a slash. */
  files(): Record<string, string> {
    const entries = readdirSync(this.folder, { recursive: true, withFileTypes: true });
    const files = entries
      .filter((entry) => entry.isFile())
      .map(({ parentPath, name }) => join(parentPath, name))
      .map((path) => [path.slice(this.folder.length + 1), readFileSync(path, 'utf8')]);
    return Object.fromEntries(files);
  }

  /** Compares both sides as they are now, and answers the plan by which one is made like the other. */
  async review(source: 'folder' | 'bucket'): Promise<LockedSyncPlan> {
    const { Contents = [] } = await this.clients.getClient().send(new ListObjectsV2Command({ Bucket: 'photos' }));
    const objects: SyncItem[] = Contents.map(({ Key = '', Size = 0, ETag, LastModified }) => ({
      relativePath: Key.normalize('NFC'),
      realName: Key,
      size: Size,
      eTag: ETag,
      md5: plainMd5FromETag(ETag),
      modifiedAt: LastModified!.toISOString(),
    }));
    const files: SyncItem[] = Object.keys(this.files()).map((name) => {
      const { size, mtime } = statSync(join(this.folder, name));
      const md5 = createHash('md5')
        .update(readFileSync(join(this.folder, name)))
        .digest('hex');
      return {
        relativePath: name.normalize('NFC'),
        realName: name,
        size,
        md5,
        modifiedAt: mtime.toISOString(),
      };
    });
    const [sources, targets] = source === 'folder' ? [files, objects] : [objects, files];
    const paths = new Set([...sources, ...targets].map(({ relativePath }) => relativePath));
    const rows = [...paths].sort().map((relativePath): SyncRow => {
      const [one, other] = [sources, targets].map((items) =>
        items.find((item) => item.relativePath === relativePath),
      );
      const status = !other
        ? 'source-only'
        : !one
          ? 'target-only'
          : one.md5 === other.md5
            ? 'match'
            : 'different';
      return { relativePath, status, checksum: 'unavailable', source: one, target: other };
    });
    const places = [
      { kind: 'local' as const, path: this.folder },
      { kind: 's3' as const, bucket: 'photos', prefix: '' },
    ];
    const actionsOf = (mode: SyncMode) =>
      rows
        .filter(({ status }) => status !== 'match')
        .map(({ relativePath, status, source, target }) => ({
          relativePath,
          type:
            status === 'target-only'
              ? mode === 'mirror'
                ? ('delete' as const)
                : ('skip' as const)
              : ('copy' as const),
          reason: status,
          size: (source ?? target)!.size,
        }));
    const id = randomUUID();
    this.plans.add({
      id,
      owner: this.identity.currentOwner()!,
      createdAt: Date.now(),
      safeToApply: true,
      source: places[source === 'folder' ? 0 : 1]!,
      target: places[source === 'folder' ? 1 : 0]!,
      rows,
      update: actionsOf('update'),
      mirror: actionsOf('mirror'),
    });
    return id;
  }

  override [Symbol.dispose](): void {
    super[Symbol.dispose]();
    void this.transfers.uploads.suspend();
    rmSync(this.folder, { recursive: true });
    rmSync(this.#userDataFolder, { recursive: true, force: true });
  }
}
