import { GetBucketInventoryConfigurationCommand, type S3Client } from '@aws-sdk/client-s3';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { type InventoryIngestParams, inventoryEvents } from '@corvane/bridge/local-index/inventory.ts';
import type { Page } from '@corvane/shell';
import {
  type BackgroundOwner,
  isSameOwner,
  type LastingSignIn,
  lastingClient,
  type RunningWork,
  uninterrupted,
} from '../../connections/index.ts';
import { push } from '../../requests/bridge.ts';
import { newId } from '../../requests/newId.ts';
import type { Transfers } from '../../transfers/index.ts';
import type { InventoryDb } from '../database/inventoryDb.ts';
import { runIngest } from './ingestRun.ts';
import type { IngestServices } from './ingestServices.ts';

export interface IngestOptions extends LastingSignIn {
  db: InventoryDb;
  transfers: Pick<Transfers, 'openFetcher'>;
  getMainWindow(): { page: Pick<Page, 'send'> } | null;
}

interface RunningIngest {
  inventoryId: string;
  owner: Owner;
  abort: AbortController;
  ended: Promise<void>;
}

/** The reports that are being read in, one for each bucket at most. */
export class InventoryIngests implements BackgroundOwner {
  readonly name = 'inventory ingests';
  readonly #options: IngestOptions;
  /** By their buckets. */
  readonly #running = new Map<string, RunningIngest>();

  constructor(options: IngestOptions) {
    this.#options = options;
  }

  /** Begins to read a report in, and answers the run's id at once. Fails while one of the same bucket is read. */
  start(request: InventoryIngestParams): string {
    const { db, identity, transfers, getMainWindow } = this.#options;
    const { sourceBucket: bucket, inventoryId } = request;
    if (this.#running.has(bucket)) throw new Error('alreadyRunning');
    const runId = newId('run');
    const abort = new AbortController();
    const { signal } = abort;
    const owner = identity.currentOwner()!;
    const client = lastingClient(this.#options, { signal, onWaiting() {} });
    const services: IngestServices = {
      db,
      client,
      signal,
      openFetcher: transfers.openFetcher,
      readPrefix: () => readPrefix(client, request),
      tell: (progress) =>
        push(getMainWindow()?.page, inventoryEvents.onInventoryProgress, {
          runId,
          bucket,
          inventoryId,
          ...progress,
        }),
    };
    // The window's request is answered long before.
    const ended = uninterrupted(() => runIngest(runId, request, services))
      .catch((error) => console.error(`[inventoryIngest] ${bucket}::${inventoryId} failed:`, error))
      .finally(() => this.#running.delete(bucket));
    this.#running.set(bucket, { inventoryId, owner, abort, ended });
    return runId;
  }

  /** False when it does not run. */
  cancel({
    sourceBucket,
    inventoryId,
  }: Pick<InventoryIngestParams, 'sourceBucket' | 'inventoryId'>): boolean {
    if (!this.isRunning(sourceBucket, inventoryId)) return false;
    this.#running.get(sourceBucket)!.abort.abort();
    return true;
  }

  /** Whether a report of the bucket is being read, of any inventory unless one is named. */
  isRunning(bucket: string, inventoryId?: string): boolean {
    const running = this.#running.get(bucket);
    return running !== undefined && (inventoryId === undefined || running.inventoryId === inventoryId);
  }

  /** Returns when all have ended, and recorded that. */
  readonly stop = async (): Promise<void> => {
    const all = [...this.#running.values()];
    for (const { abort } of all) abort.abort();
    await Promise.all(all.map(({ ended }) => ended));
  };

  readonly suspend = this.stop;

  isActive(): boolean {
    return this.#running.size > 0;
  }

  /** Nobody else's sign-in goes on with one. */
  onIdentityChanged(): void {
    const current = this.#options.identity.currentOwner();
    for (const { owner, abort } of this.#running.values()) if (!isSameOwner(owner, current)) abort.abort();
  }

  describeWork(): RunningWork | undefined {
    if (!this.isActive()) return undefined;
    const outcome =
      'An inventory report that is not read in yet has to be read from its start again; until then the index stays as it was.';
    return { phrase: 'inventory report imports', rank: 7, outcome, ifLeft: outcome };
  }
}

async function readPrefix(
  client: S3Client,
  { sourceBucket, inventoryId }: InventoryIngestParams,
): Promise<string> {
  const get = new GetBucketInventoryConfigurationCommand({ Bucket: sourceBucket, Id: inventoryId });
  const { InventoryConfiguration } = await client.send(get);
  return InventoryConfiguration?.Filter?.Prefix ?? '';
}
