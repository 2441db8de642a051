/*
 * Takes one ingest from the search for a manifest to a published index, and turns whatever goes
 * wrong on the way into a recorded outcome. The prefix, the manifest's place and the manifest
 * itself are fetched in turn, then readReport fills the report file and the database publishes it.
 * The window hears of the steps through tell, while the run's own record lives in the database.
 * Failures inside the try end in its catch, which tells them first and then finishes the run.
 */
import type { InventoryIngestParams } from '@corvane/bridge/local-index/inventory.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { InventoryDb } from '../database/inventoryDb.ts';
import { discoverLatestManifest } from '../formats/findDelivery.ts';
import { fetchManifest } from '../formats/readManifest.ts';
import type { IngestServices } from './ingestServices.ts';
import { readReport } from './readReport.ts';

const noOrc =
  'ORC inventory cannot be decoded safely offline. Create a CSV or Parquet inventory configuration, or convert the ORC report with Athena before local indexing.';
const noReport =
  'No manifest found. Has the inventory run yet? AWS can take up to 48 hours to deliver the first report after the configuration is created.';

/** Reads the newest report of an inventory in, and records how that ended. Until it is whole, the one before it answers. */
export async function runIngest(
  runId: string,
  { sourceBucket, inventoryId, destination }: InventoryIngestParams,
  services: IngestServices,
): Promise<void> {
  const { db, client, signal, tell } = services;
  const run = { id: runId, bucket: sourceBucket, inventoryId };
  // finishRun is called for a run that startRun has entered. This flag lets the catch enter one
  // that failed before its manifest was read, so that it is listed too.
  let isRecorded = false;
  const record = (manifest: Omit<Parameters<InventoryDb['startRun']>[0], keyof typeof run> = {}) => {
    db.startRun({ ...run, ...manifest });
    isRecorded = true;
  };
  try {
    if (destination.format === 'ORC') throw new Error(noOrc);
    tell({ phase: 'discover', message: 'Looking for the latest manifest…' });
    const prefix = await services.readPrefix();
    const found = await discoverLatestManifest(client, { sourceBucket, inventoryId, destination });
    if (!found) throw new Error(noReport);
    const { manifestKey, timestamp } = found;
    signal.throwIfAborted();
    tell({ phase: 'manifest', message: `Found ${timestamp} — reading manifest…` });
    const manifest = await fetchManifest(client, destination.bucket, manifestKey);
    const { fileFormat, creationTimestamp: manifestCreationTimestamp, fields } = manifest;
    // Entered before the format is checked, so a run refused for its format still shows which
    // manifest it found.
    record({ prefix, manifestKey, manifestCreationTimestamp, fields });
    if (!['CSV', 'PARQUET'].includes(fileFormat.toUpperCase())) {
      throw new Error(
        `Manifest reports format=${fileFormat}. Local indexing supports CSV and Parquet; convert ORC with Athena first.`,
      );
    }
    const places = { bucket: destination.bucket, ...db.placeOf(runId) };
    const totals = await readReport(manifest, places, services);
    db.publish(run, totals);
    tell(describeSuccess(totals.objectCount, manifest.files));
  } catch (error) {
    // The signal decides, not the kind of error, because a stop can surface as different errors
    // depending on the step it hits. The phase told for it is 'done', with the message as its
    // error.
    const isCancelled = signal.aborted;
    const message = isCancelled ? 'Ingestion cancelled' : messageOf(error) || 'Unknown ingest error';
    // Told before the database is touched, so the window learns of the failure even if recording
    // it throws.
    tell({ phase: isCancelled ? 'done' : 'error', error: message });
    // On a full disk this can fail as well.
    if (!isRecorded) record();
    db.finishRun(runId, isCancelled ? 'cancelled' : 'failed', message);
  }
}

function describeSuccess(objectCount: number, files: readonly { size: number }[]) {
  const bytesTotal = files.reduce((sum, { size }) => sum + size, 0);
  return {
    phase: 'done' as const,
    insertedRows: objectCount,
    bytesTotal,
    bytesDownloaded: bytesTotal,
    filesDone: files.length,
    filesTotal: files.length,
    fraction: 1,
    message: `Indexed ${objectCount.toLocaleString()} object${objectCount === 1 ? '' : 's'}.`,
  };
}
