import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { Client } from '@corvane/bridge/declare.ts';
import {
  type UploadAddress,
  type UploadSessionOutcome,
  uploadEvents,
  uploadRequests,
} from '@corvane/bridge/transfers/uploads.ts';
import type { ShellWindow } from '@corvane/shell';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { emptySession, S3ClientManager } from '../../connections/index.ts';
import { clientOf } from '../../testing/testClient.ts';
import { storesIn, TestKeyring } from '../../testing/testStores.ts';
import { endThreads } from '../../testing/testThreads.ts';
import { CancelledUploads } from '../cancelledUploads.ts';
import { ResumeJournal } from '../resume-journal/resumeJournal.ts';
import { TransferJournal } from '../transfer-journal/transferJournal.ts';
import { UploadWorkerManager } from '../uploadWorkerManager.ts';
import { openUrlSpoolRecords } from '../url-uploads/urlSpoolRecords.ts';
import { UrlStagings } from '../url-uploads/urlStagings.ts';
import { registerUploads } from './registerUploads.ts';
import { bucketName } from './testBucket.ts';
import { Uploads } from './uploads.ts';

/** The files of the folder that tests upload. */
export const album = ['1', '2', '3', '4', '5', '6', '7'];

interface TestUploadsOptions {
  credentials: { accessKeyId: string; secretAccessKey: string };
  /** AWS, as the environment names it, unless given. */
  endpoint?: string | undefined;
  /** Where the user's files lie; a fresh folder unless given. */
  folder?: string;
  /** Another program with the same folder is a restart. */
  userDataFolder?: string;
}

interface Question {
  message: string;
  detail?: string;
}

/** For tests: the uploads of a running program, with its worker, and what the window has for them. */
export class TestUploads implements AsyncDisposable {
  readonly folder: string;
  readonly userDataFolder: string;
  readonly uploads: Uploads;
  readonly api: Client<typeof uploadRequests>;
  /** What was pushed to the window, in order. */
  readonly pushed: { channel: string; payload: Record<string, unknown> }[] = [];
  /** What the user was asked, and the buttons that the user presses, one after another. */
  readonly asked: Question[] = [];
  readonly presses: number[] = [];
  /** What the user chooses in the system's chooser. */
  chosen: string[] = [];
  isReadOnly = false;
  readonly keyring = new TestKeyring();
  /** How often it was told that less waits for who is not signed in. */
  ownedChanges = 0;
  readonly journal: TransferJournal;
  readonly resumeJournal: ResumeJournal;
  readonly #options: TestUploadsOptions;
  readonly #clients: S3ClientManager;
  readonly #session = emptySession();
  readonly #cancelledUploads = new CancelledUploads();
  #identity: string | null = null;

  constructor(options: TestUploadsOptions) {
    const { credentials, folder = mkdtempSync(join(tmpdir(), 'corvane-uploads-')) } = options;
    const { userDataFolder = join(folder, 'data') } = options;
    this.#options = options;
    this.folder = folder;
    this.userDataFolder = userDataFolder;
    mkdirSync(userDataFolder, { recursive: true });
    const window = {
      page: { send: (channel: string, payload: never) => void this.pushed.push({ channel, payload }) },
    };
    const getMainWindow = () => window as unknown as ShellWindow;
    this.#clients = new S3ClientManager({
      network: { awsClientNetworkConfig: () => ({}), setActiveNetworkProfile() {} },
      cli: { createCliCredentialProvider: () => async () => credentials },
      getMainWindow,
    });
    const stores = storesIn(userDataFolder);
    this.journal = new TransferJournal(stores);
    this.resumeJournal = new ResumeJournal(userDataFolder);
    const shared = {
      resumeJournal: this.resumeJournal,
      transferJournal: this.journal,
      identity: { currentOwner: () => this.owner },
      getMainWindow,
    };
    const secureStorage = this.keyring;
    const urlRecords = openUrlSpoolRecords({ ...stores, secureStorage, userDataFolder });
    const services = {
      ...shared,
      work: { tellOwnedChanged: () => void this.ownedChanges++ },
      urlRecords,
      urlStagings: new UrlStagings({
        records: urlRecords,
        network: { networkOptionsSnapshot: () => undefined },
      }),
      clients: this.#clients,
      session: this.#session,
      manager: new UploadWorkerManager({ ...shared, clients: this.#clients, onCliIdentityChanged() {} }),
      cancelledUploads: this.#cancelledUploads,
      workbench: {
        getProfileName: () => null,
        profiles: { check: () => ({ allowed: !this.isReadOnly }) } as never,
      },
      shell: {
        secureStorage,
        userDataFolder,
        dialogs: {
          showMessageBox: async (question: Question) => {
            this.asked.push(question);
            return { response: this.presses.shift() ?? 0 };
          },
          showOpenDialog: async () => ({ canceled: false as const, paths: this.chosen }),
        },
      },
    };
    this.uploads = new Uploads(services);
    const registry = new RequestRegistry();
    registerUploads(registry, { ...services, uploads: this.uploads });
    this.api = clientOf(registry, uploadRequests);
    this.signIn('ada');
  }

  /** Who is signed in. */
  get owner(): Owner | undefined {
    const identity = this.#identity;
    const endpoint = this.#clients.getEndpointConfig()?.endpoint ?? 'aws';
    return identity === null
      ? undefined
      : { identity, endpoint, profileName: this.#session.currentProfileName };
  }

  /** What the window calls an upload of the signed-in user. */
  address(s3Key: string): UploadAddress {
    return { bucketName, s3Key, owner: this.owner! };
  }

  /** Signs somebody in, with the keys of the test; or nobody. */
  signIn(identity: string | null, endpoint = this.#options.endpoint, profileName = identity): void {
    this.#cancelledUploads.clear();
    this.#clients.setEndpointConfig(endpoint);
    const region = 'us-east-1';
    const credentials = identity === null ? null : { ...this.#options.credentials, region };
    this.#identity = identity;
    this.#clients.setCredentials(credentials, 'accessKey', profileName);
    this.#clients.setCurrentRegion(region);
    Object.assign(this.#session, {
      s3: credentials && this.#clients.getClient(),
      currentCredentials: credentials,
      currentProfileName: profileName,
    });
    const endpointConfig = this.#clients.getEndpointConfig();
    this.uploads.updateCredentials({
      credentials: identity === null ? null : this.#options.credentials,
      authMode: 'accessKey',
      editIdentity: identity,
      ...(endpointConfig && { endpointConfig }),
    });
    this.uploads.onIdentityChanged(identity);
  }

  /** Writes a local file, and answers its path. */
  write(name: string, content: string | Buffer): string {
    const path = join(this.folder, name);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, content);
    return path;
  }

  /** Uploads files and folders as the user drops them on the bucket. */
  async drop(paths: string[], s3BasePrefix = ''): Promise<void> {
    const items = paths.map((path) => ({ path, name: basename(path) }));
    const answer = await this.api.startFileUploads({ bucketName, s3BasePrefix, items });
    if (!answer.success) throw new Error(answer.error);
  }

  /** Drops a folder of small files, each with its name as content, behind other files. */
  async dropAlbum(...before: string[]): Promise<void> {
    for (const name of album) this.write(`album/${name}`, name);
    await this.drop([...before, join(this.folder, 'album')]);
  }

  /** The program as it starts after the power went now. */
  async restart(): Promise<TestUploads> {
    const userDataFolder = join(this.folder, 'after-the-cut');
    cpSync(this.userDataFolder, userDataFolder, { recursive: true, preserveTimestamps: true });
    await this.uploads.suspend();
    return new TestUploads({ ...this.#options, folder: this.folder, userDataFolder });
  }

  /** The payloads of an event, in order. */
  heard<Name extends keyof typeof uploadEvents>(name: Name): Record<string, unknown>[] {
    const { channel } = uploadEvents[name];
    return this.pushed.filter((event) => event.channel === channel).map(({ payload }) => payload);
  }

  get outcomes(): UploadSessionOutcome[] {
    return this.heard('onUploadSessionComplete') as never;
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.uploads.suspend();
    await endThreads();
    rmSync(this.folder, { recursive: true, force: true });
  }
}
