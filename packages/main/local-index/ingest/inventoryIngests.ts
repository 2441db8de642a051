/*
 * Starts, finds and stops the ingests of inventory reports in the main process. A start gives the
 * run its id, wraps the database, a lasting S3 client and the progress channel into services, and
 * hands them to runIngest in the background. The inherited runs list is the shared state: the
 * questions whether something runs and what to cancel are both answered from it.
 */
import { GetBucketInventoryConfigurationCommand, type S3Client } from '@aws-sdk/client-s3';
import { type InventoryIngestParams, inventoryEvents } from '@corvane/bridge/local-index/inventory.ts';
import type { Page } from '@corvane/shell';
import {
  type BackgroundOwner,
  type LastingSignIn,
  lastingClient,
  type RunningWork,
  SignInRuns,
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
  bucket: string;
  inventoryId: string;
}

/** The reports that are being read in, one for each bucket at most. */
export class InventoryIngests extends SignInRuns<RunningIngest> implements BackgroundOwner {
  readonly name = 'inventory ingests';
  readonly #options: IngestOptions;

  constructor(options: IngestOptions) {
    super(options.identity);
    this.#options = options;
  }

  /** Begins to read a report in, and answers the run's id at once. Fails while one of the same bucket is read. */
  start(request: InventoryIngestParams): string {
    const { db, transfers, getMainWindow } = this.#options;
    const { sourceBucket: bucket, inventoryId } = request;
    // Asked without the inventory's id, so another inventory of the same bucket is refused as
    // well. There is no await in this method, so no second start can slip in between this check
    // and begin.
    if (this.isRunning(bucket)) throw new Error('alreadyRunning');
    const runId = newId('run');
    const ingest = (signal: AbortSignal) => {
      const client = lastingClient(this.#options, { signal, onWaiting() {} });
      const services: IngestServices = {
        db,
        client,
        signal,
        openFetcher: transfers.openFetcher,
        // The call inside the arrow reaches the module's function below, not this property.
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
      return uninterrupted(() => runIngest(runId, request, services));
    };
    // Nobody awaits the run, so its rejection has to be caught here. runIngest records ordinary
    // failures itself; what it still throws comes from its closing steps, such as a database that
    // cannot be written.
    this.begin({ bucket, inventoryId }, ingest).catch((error) =>
      console.error(`[inventoryIngest] ${bucket}::${inventoryId} failed:`, error),
    );
    return runId;
  }

  /** False when it does not run. */
  cancel({
    sourceBucket,
    inventoryId,
  }: Pick<InventoryIngestParams, 'sourceBucket' | 'inventoryId'>): boolean {
    const run = this.#find(sourceBucket, inventoryId);
    // The caller gets true once the run is told to end, without waiting until it has ended.
    if (run) this.end(run);
    return run !== undefined;
  }

  /** Whether a report of the bucket is being read, of any inventory unless one is named. */
  isRunning(bucket: string, inventoryId?: string): boolean {
    return this.#find(bucket, inventoryId) !== undefined;
  }

  describeWork(): RunningWork | undefined {
    if (!this.isActive()) return undefined;
    const outcome =
      'An inventory report that is not read in yet has to be read from its start again; until then the index stays as it was.';
    return { phrase: 'inventory report imports', rank: 7, outcome, ifLeft: outcome };
  }

  #find(bucket: string, inventoryId?: string): RunningIngest | undefined {
    // Without an id the first run of the bucket matches. With one, both have to agree, so
    // cancelling another inventory of the same bucket finds nothing.
    return this.runs.find(
      (run) => run.bucket === bucket && (inventoryId === undefined || run.inventoryId === inventoryId),
    );
  }
}

async function readPrefix(
  client: S3Client,
  { sourceBucket, inventoryId }: InventoryIngestParams,
): Promise<string> {
  const get = new GetBucketInventoryConfigurationCommand({ Bucket: sourceBucket, Id: inventoryId });
  const { InventoryConfiguration } = await client.send(get);
  // A configuration without a filter gives an empty prefix. If the request itself fails, the error
  // reaches runIngest and the run fails.
  return InventoryConfiguration?.Filter?.Prefix ?? '';
}
