import { realpath } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import type { S3Client } from '@aws-sdk/client-s3';
import {
  type DownloadReply,
  type DownloadRequest,
  downloadEvents,
} from '@corvane/bridge/transfers/downloads.ts';
import type { Page, Shell, ShellWindow } from '@corvane/shell';
import { findUserFolders } from '@corvane/shell/dialogs/userFolders.ts';
import { push } from '../../bridge.ts';
import {
  extractAwsErrorCode,
  type NetworkSettings,
  type S3ClientManager,
  type S3Sender,
  type SignIn,
} from '../../connections/index.ts';
import { messageOf } from '../../messageOf.ts';
import { createTransferId } from '../transfer-journal/transferId.ts';
import type { TransferJournal } from '../transfer-journal/transferJournal.ts';
import { isExpiredSignInError } from '../upload-worker/run/failures.ts';
import { validateFilePath } from '../uploads/localPathPolicy.ts';
import type { ActiveDownloads } from './activeDownloads.ts';
import { downloadSingleObject } from './downloadSingleObject.ts';
import { describeDownloadFailure } from './failures.ts';
import { proposedFileName } from './proposedFileName.ts';
import { RangeReceiver } from './receiving/rangeReceiver.ts';
import { discardSingleObjectDownload, partialLengthOf } from './resumeState.ts';

export interface DownloadServices {
  shell: { dialogs: Pick<Shell['dialogs'], 'showSaveDialog'>; userDataFolder: string };
  clients: Pick<
    S3ClientManager,
    | 'executeWithRegionFix'
    | 'getClient'
    | 'getCurrentRegion'
    | 'getEndpointConfig'
    | 'getProfileName'
    | 'renewExpired'
  >;
  network: Pick<NetworkSettings, 'networkOptionsSnapshot'>;
  identity: Pick<SignIn['identity'], 'currentEditInPlaceIdentity'>;
  transferJournal: TransferJournal;
  downloads: ActiveDownloads;
  getMainWindow(): ShellWindow | null;
}

/** In milliseconds. */
const progressInterval = 250;
const journalInterval = 1000;

/** Saves an object where the user wants it, and keeps the list of transfers and the window informed. */
export async function downloadObject(
  { bucketName, key, destPath }: DownloadRequest,
  page: Pick<Page, 'send'>,
  services: DownloadServices,
): Promise<DownloadReply> {
  const refuse = (error: string) => ({ success: false, error }) as const;
  if (!bucketName || !key) return refuse('bucketName & key required.');
  const { transferJournal, downloads, shell } = services;
  const known = destPath?.trim();
  const isAllowed = (path: string) => validateFilePath(path, shell.userDataFolder, 'write').valid;
  if (known && !transferJournal.isRecordedDownloadDestination(bucketName, key, known, isAllowed)) {
    return refuse(
      "This file location wasn't chosen in the save dialog for this object. Download it again from the bucket to choose where to save it.",
    );
  }
  // While the user chooses a place, its thread gets ready.
  RangeReceiver.prepare();
  const filePath = known || (await askDestination(key, services));
  if (!filePath) return refuse('User cancelled save dialog.');
  const place = await placeOf(filePath);
  if (!downloads.takeDestination(place)) {
    return refuse(
      'Another download to this file is still running. Wait for it to end, or choose another name.',
    );
  }
  try {
    return await new ObjectDownload({ bucket: bucketName, key, filePath }, page, services).run();
  } finally {
    downloads.leaveDestination(place);
  }
}

type RowChanges = Parameters<TransferJournal['updateTransfer']>[1];

interface Address {
  bucket: string;
  key: string;
  filePath: string;
}

/** One download under way, with its row in the list of transfers once it has begun. */
class ObjectDownload {
  readonly #address: Address;
  readonly #page: Pick<Page, 'send'>;
  readonly #services: DownloadServices;
  readonly #abort = new AbortController();
  readonly #resumeStateDir: string;
  #isCancelled = false;
  #transferId: string | undefined;
  #bytes = 0;
  #totalBytes = 0;
  #lastPush = Number.NEGATIVE_INFINITY;
  #lastRow = 0;

  constructor(address: Address, page: Pick<Page, 'send'>, services: DownloadServices) {
    this.#address = address;
    this.#page = page;
    this.#services = services;
    this.#resumeStateDir = join(services.shell.userDataFolder, 'download-resume');
  }

  async run(): Promise<DownloadReply> {
    const { downloads, clients } = this.#services;
    const { filePath } = this.#address;
    const id = downloads.beginDownload((reason) => {
      this.#isCancelled = reason === 'user';
      this.#abort.abort();
    });
    try {
      const result = await clients.executeWithRegionFix((client) => this.#download(client, id));
      this.#end({ status: 'completed', transferredBytes: result.totalBytes, resumable: false });
      if (result.totalBytes > 0) this.#push(result.totalBytes);
      return { success: true, filePath, resumed: result.resumedFromOffset > 0 };
    } catch (error) {
      return await this.#failed(error);
    } finally {
      downloads.endDownload(id);
    }
  }

  async #download(client: S3Client, id: string): ReturnType<typeof downloadSingleObject> {
    const { clients, network } = this.#services;
    const { bucket, key } = this.#address;
    return await downloadSingleObject({
      ...this.#address,
      send: await this.#sender(client),
      networkOptions: network.networkOptionsSnapshot({
        endpoint: clients.getEndpointConfig()?.endpoint,
        profileName: clients.getProfileName(),
      }),
      resumeStateDir: this.#resumeStateDir,
      signal: this.#abort.signal,
      onDiscardPartial: (reason) =>
        console.warn(`[IPC downloadObject] Discarding unsafe partial for ${key}: ${reason}`),
      onStart: ({ totalBytes, resumeOffset }) => {
        this.#bytes = resumeOffset;
        this.#totalBytes = totalBytes;
        this.#begin(id);
        const from = resumeOffset ? `Resuming at byte ${resumeOffset} of` : 'Starting';
        console.log(`[IPC downloadObject] ${from} ${key} from bucket ${bucket}`);
      },
      onProgress: (bytes) => this.#progress(bytes),
      onOffline: () => this.#waitForNetwork(),
    });
  }

  /** Renewed keys of the same sign-in are taken up; those of another one never. */
  async #sender(client: S3Client): Promise<S3Sender['send']> {
    const { clients, identity } = this.#services;
    const region = await client.config.region();
    const owner = identity.currentEditInPlaceIdentity();
    const currentClient = () =>
      identity.currentEditInPlaceIdentity() === owner ? clients.getClient(region) : client;
    return async (command, options) => {
      try {
        return await currentClient().send(command, options);
      } catch (error) {
        if (!isExpiredSignInError(error)) throw error;
        await clients.renewExpired();
        return await currentClient().send(command, options);
      }
    };
  }

  /** A second run in another Region goes on with the row of the first. */
  #begin(id: string): void {
    const { clients, transferJournal, downloads } = this.#services;
    const { bucket, key, filePath } = this.#address;
    this.#transferId ??= createTransferId('download', bucket, key);
    downloads.tagDownload(id, this.#transferId);
    transferJournal.recordTransfer({
      id: this.#transferId,
      direction: 'download',
      status: 'active',
      bucket,
      key,
      region: clients.getCurrentRegion() ?? undefined,
      profileName: clients.getProfileName() ?? undefined,
      localPath: filePath,
      saveDialogDestination: true,
      transferredBytes: this.#bytes,
      totalBytes: this.#totalBytes,
      resumable: true,
    });
  }

  #progress(bytes: number): void {
    this.#bytes = bytes;
    const now = performance.now();
    if (now - this.#lastRow >= journalInterval) {
      this.#lastRow = now;
      this.#updateRow({ transferredBytes: bytes, error: undefined });
    }
    if (now - this.#lastPush > progressInterval || bytes === this.#totalBytes) {
      this.#lastPush = now;
      this.#push(bytes);
    }
  }

  #waitForNetwork(): void {
    const message = 'Waiting for the network…';
    this.#push(this.#bytes, message);
    this.#updateRow({ error: message });
  }

  async #failed(error: unknown): Promise<DownloadReply> {
    const { bucket, key, filePath } = this.#address;
    console.error(
      `[IPC downloadObject] Error downloading object ${key} from bucket ${bucket}: ${describeDownloadFailure(error)}`,
    );
    if (this.#isCancelled) await discardSingleObjectDownload(filePath, this.#resumeStateDir);
    const message = messageOf(error);
    const wasStopped = this.#abort.signal.aborted;
    this.#end({
      status: wasStopped ? 'canceled' : 'failed',
      transferredBytes: this.#bytes,
      error: wasStopped ? 'Download canceled by user' : message || 'Download failed',
      resumable: (await partialLengthOf(filePath)) > 0,
    });
    return {
      success: false,
      error: message || 'Unknown error downloading object.',
      code: extractAwsErrorCode(error),
    };
  }

  #end(changes: RowChanges): void {
    this.#updateRow({ error: undefined, completedAt: new Date().toISOString(), ...changes });
  }

  #updateRow(changes: RowChanges): void {
    if (this.#transferId) this.#services.transferJournal.updateTransfer(this.#transferId, changes);
  }

  #push(downloadedBytes: number, statusMessage?: string): void {
    const { key } = this.#address;
    push(this.#page, downloadEvents.onDownloadProgress, {
      key,
      downloadedBytes,
      totalBytes: this.#totalBytes,
      ...(statusMessage && { statusMessage }),
    });
  }
}

async function askDestination(
  key: string,
  { shell, getMainWindow }: Pick<DownloadServices, 'shell' | 'getMainWindow'>,
): Promise<string | undefined> {
  const folder = (await findUserFolders()).get('downloads') ?? homedir();
  const chosen = await shell.dialogs.showSaveDialog({
    parent: getMainWindow(),
    title: 'Save S3 Object As…',
    defaultPath: join(folder, proposedFileName(key)),
  });
  return chosen.canceled ? undefined : chosen.path;
}

/** One text for each file, by whichever path it is named. */
async function placeOf(filePath: string): Promise<string> {
  const path = resolve(filePath);
  const place = join(await realpath(dirname(path)).catch(() => dirname(path)), basename(path));
  return process.platform === 'linux' ? place : place.toLowerCase();
}
