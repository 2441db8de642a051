import { rm } from 'node:fs/promises';
import { basename } from 'node:path';
import { isDiskFull } from '../../errors/diskErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { AnsweringThread } from '../../threads/answeringThread.ts';
import type { InventoryManifest } from '../formats/readManifest.ts';
import type { ReportTotals } from '../report/reportWriter.ts';
import { fetchDataFiles } from './dataFiles.ts';
import type { IngestServices } from './ingestServices.ts';
import type { ingestAnswers } from './ingestThread.ts';
import { ReportProgress } from './reportProgress.ts';

interface ReportPlaces {
  /** The bucket where the report lies. */
  bucket: string;
  /** The file that is to hold its rows. */
  reportPath: string;
  downloadFolder: string;
}

/** Reads all files of a report into one that answers questions. After a stop or a failure nothing is left of it. */
export async function readReport(
  { files, fields, fileFormat }: InventoryManifest,
  { bucket, reportPath, downloadFolder }: ReportPlaces,
  services: IngestServices,
): Promise<ReportTotals> {
  const { signal, tell } = services;
  const isParquet = fileFormat.toUpperCase() === 'PARQUET';
  const thread = new AnsweringThread<typeof ingestAnswers>(new URL('./ingestThread.ts', import.meta.url));
  const progress = new ReportProgress(files, tell);
  const onNews = (rowCount: number) => progress.tellRows(rowCount);
  let recordCount = 0;
  try {
    await thread.ask('begin', reportPath, { signal });
    progress.tellNext();
    for await (const { file, path } of fetchDataFiles(files, {
      ...services,
      bucket,
      folder: downloadFolder,
    })) {
      const read = await thread.ask('add', { path, isParquet, fields }, { signal, onNews }).catch((error) => {
        throw signal.aborted || isDiskFull(error) ? error : damaged(file.key, error);
      });
      await rm(path);
      recordCount += read.recordCount;
      progress.fileDone(file, read.rowCount);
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
    await rm(downloadFolder, { recursive: true, force: true });
  }
}

function damaged(key: string, error: unknown): Error {
  const reason = messageOf(error);
  return new Error(`${basename(key)} cannot be read, so it may be damaged: ${reason}`, { cause: error });
}
