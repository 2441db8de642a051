/*
 * Opens the stored download jobs and brings rows of the former shape into the present one. Rows
 * come from the old settings store by way of the moved records, are converted when opened, and
 * then go to JobRows. That also gets the statuses that mean a job was cut off by the program's
 * end.
 */
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import type { Shell } from '@corvane/shell';
import { openMovedRecords } from '../../disk/movedRecords.ts';
import { StoreFile } from '../../disk/storeFile.ts';
import { JobRows } from '../../jobs/index.ts';

/** Earlier versions named the storage by its whole address, or "aws". */
type FormerJob = MultiDownloadJob & { connectionId?: string };

/** The downloads of many objects as they are stored. */
export function openJobRows(shell: Pick<Shell, 'records' | 'settings'>): JobRows<MultiDownloadJob> {
  const file = new StoreFile<{ jobs?: FormerJob[] }>(shell, 'multi-download-jobs-v1', {});
  const openRecords = openMovedRecords<FormerJob, { jobs?: FormerJob[] }>(shell, 'multi-download-jobs', {
    getStore: () => file.store,
    key: 'jobs',
  });
  return new JobRows<MultiDownloadJob>({
    open() {
      const records = openRecords();
      // Converted rows lose their `connectionId`, so the next opening finds nothing to convert.
      records.save(
        records
          .list()
          .filter(({ connectionId }) => connectionId)
          .map(withEndpoint),
      );
      return records;
    },
    leftBehind: {
      statuses: ['queued', 'running', 'packaging'],
      error: 'Corvane closed before this download finished. Resume continues from the verified objects.',
    },
  });
}

function withEndpoint({ connectionId = '', ...job }: FormerJob): MultiDownloadJob {
  // An address is cut down to its origin; "aws" does not parse as a URL and stays as it is.
  return { ...job, endpoint: URL.parse(connectionId)?.origin ?? connectionId };
}
