import { rm } from 'node:fs/promises';
import { basename } from 'node:path';
import type { InventoryProgress } from '@corvane/bridge/local-index/inventory.ts';
import { isDiskFull } from '../../errors/diskErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { AnsweringThread } from '../../threads/answeringThread.ts';
import type { InventoryManifest } from '../formats/readManifest.ts';
import type { ReportTotals } from '../report/reportWriter.ts';
import { type DataFile, fetchDataFiles } from './dataFiles.ts';
import type { IngestServices } from './ingestServices.ts';
import type { ingestAnswers } from './ingestThread.ts';

interface ReportPlaces {
  /** The bucket where the report lies. */
  bucket: string;
  /** The file that is to hold its rows. */
  reportPath: string;
  downloadFolder: string;
}

type Progress = Required<
  Pick<InventoryProgress, 'filesDone' | 'filesTotal' | 'bytesDownloaded' | 'bytesTotal' | 'insertedRows'>
>;

/** Reads all files of a report into one that answers questions. After a stop or a failure nothing is left of it. */
export async function readReport(
  manifest: InventoryManifest,
  { bucket, reportPath, downloadFolder }: ReportPlaces,
  { client, openFetcher, signal, tell }: IngestServices,
): Promise<ReportTotals> {
  const { files, fields } = manifest;
  const isParquet = manifest.fileFormat.toUpperCase() === 'PARQUET';
  const thread = new AnsweringThread<typeof ingestAnswers>(new URL('./ingestThread.ts', import.meta.url));
  const fetcher = openFetcher(signal);
  const progress: Progress = {
    insertedRows: 0,
    filesDone: 0,
    filesTotal: files.length,
    bytesDownloaded: 0,
    bytesTotal: files.reduce((sum, { size }) => sum + size, 0),
  };
  const tellProgress = (phase: InventoryProgress['phase'], message?: string) => {
    const fraction = progress.bytesTotal && progress.bytesDownloaded / progress.bytesTotal;
    tell({ phase, ...progress, fraction, ...(message && { message }) });
  };
  const tellDownload = ({ key }: DataFile) =>
    tellProgress('download', `Downloading ${basename(key)} (${progress.filesDone + 1}/${files.length})`);

  const addFile = async ({ file, path }: { file: DataFile; path: string }) => {
    const before = progress.insertedRows;
    const onNews = (rowCount: number) => {
      progress.insertedRows = before + rowCount;
      tellProgress('insert');
    };
    const reading = thread.ask('add', { path, isParquet, fields }, { signal, onNews });
    const { recordCount, rowCount } = await reading.catch((error) => {
      if (signal.aborted || isDiskFull(error)) throw error;
      const name = basename(file.key);
      throw new Error(`${name} cannot be read, so it may be damaged: ${messageOf(error)}`, { cause: error });
    });
    await rm(path);
    progress.insertedRows = before + rowCount;
    progress.filesDone += 1;
    progress.bytesDownloaded += file.size;
    return recordCount;
  };

  try {
    await thread.ask('begin', reportPath, { signal });
    let recordCount = 0;
    if (files[0]) tellDownload(files[0]);
    for await (const fetched of fetchDataFiles(files, { client, bucket, fetcher, folder: downloadFolder })) {
      recordCount += await addFile(fetched);
      const next = files[progress.filesDone];
      if (next) tellDownload(next);
    }
    if (recordCount > 0 && progress.insertedRows === 0) {
      throw new Error('No line of the report names an object in a form that is known.');
    }
    return await thread.ask('finish', undefined as never, { signal });
  } catch (error) {
    // The thread may be in the middle of a long step. Nobody has to wait for that.
    void thread.end().then(() => rm(reportPath, { force: true }));
    throw error;
  } finally {
    void thread.end();
    await fetcher.close();
    await rm(downloadFolder, { recursive: true, force: true });
  }
}
