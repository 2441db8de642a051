import { downloadRequests } from '@corvane/bridge/transfers/downloads.ts';
import { transferListRequests } from '@corvane/bridge/transfers/transferList.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answer } from '../../requests/answer.ts';
import { registerHandler, registerHandlers } from '../../requests/bridge.ts';
import type { ResumeJournal } from '../resume-journal/resumeJournal.ts';
import type { UploadWorkerManager } from '../uploadWorkerManager.ts';
import { correctUrlTransfers, removeUnlistedUrlUploads } from '../url-uploads/listedUrlUploads.ts';
import type { UrlSpoolRecords } from '../url-uploads/spoolRecord.ts';
import type { TransferJournal } from './transferJournal.ts';

interface TransferSettingsOptions {
  transferJournal: TransferJournal;
  resumeJournal: Pick<ResumeJournal, 'getUploadState'>;
  manager: Pick<UploadWorkerManager, 'getActiveUploadCount'>;
  urlRecords: UrlSpoolRecords;
  /** How many uploads from the web have their source read now. */
  countUrlFetches(): number;
  /** Cancels the running download of a transfer; false when there is none. */
  haltDownload(transferId: string): boolean;
}

const longestId = 512;
const shownRows = 100;

/** Answers what the window asks about the list of transfers, and the limit on their speed. */
export function registerTransferSettings(requests: RequestRegistry, options: TransferSettingsOptions): void {
  const { transferJournal, resumeJournal, manager, urlRecords, countUrlFetches, haltDownload } = options;

  const getUploads = async () => {
    const rows = Object.values(await resumeJournal.getUploadState());
    return {
      active: manager.getActiveUploadCount(),
      resumable: rows.filter(({ canceled, uploadId }) => !canceled && uploadId).length,
      urlActive: countUrlFetches(),
    };
  };

  registerHandlers(
    requests,
    transferListRequests,
  )({
    transferGetSettings: () => ({
      success: true,
      bandwidthLimitBps: transferJournal.getGlobalBandwidthLimit(),
    }),
    transferSetSettings: ({ bandwidthLimitBps }) =>
      answer('Invalid transfer setting', () => ({
        bandwidthLimitBps: transferJournal.setGlobalBandwidthLimit(bandwidthLimitBps),
      })),
    transferGetQueue: () =>
      answer('Could not read transfer queue', async () => ({
        uploads: await getUploads(),
        transfers: transferJournal.listTransfers().slice(0, shownRows),
        restores: transferJournal.listRestores().slice(0, shownRows),
      })),
    transferClearFinished: () =>
      answer('Could not clear transfer history', () => {
        correctUrlTransfers(transferJournal, urlRecords);
        const removed = transferJournal.clearFinishedTransferHistory();
        removeUnlistedUrlUploads(transferJournal, urlRecords);
        return { removed };
      }),
  });

  registerHandler(
    requests,
    downloadRequests.transferHaltDownload,
  )((id) => {
    const transferId = typeof id === 'string' ? id.trim() : '';
    if (!transferId || transferId.length > longestId) {
      return { success: false, error: 'A transfer id is required' };
    }
    if (!haltDownload(transferId)) return { success: false, error: 'That download is no longer running' };
    return { success: true };
  });
}
