import { downloadRequests } from '@corvane/bridge/transfers/downloads.ts';
import type { Shell } from '@corvane/shell';
import type { BackgroundWork, S3ClientManager } from '../connections/index.ts';
import { ActiveDownloads, type DownloadServices, registerDownloads } from './downloads/index.ts';
import { registerMultiDownloadIPCHandlers } from './multi-downloads/registerMultiDownloads.ts';
import { ResumeJournal } from './resume-journal/resumeJournal.ts';
import { registerTransferSettings } from './transfer-journal/registerTransferSettings.ts';
import type { TransferJournal } from './transfer-journal/transferJournal.ts';
import type { CliIdentityChange } from './upload-worker/index.ts';
import { registerUploads, type UploadServices, Uploads } from './uploads/index.ts';
import { UploadWorkerManager } from './uploadWorkerManager.ts';
import { openUrlSpoolRecords } from './url-uploads/urlSpoolRecords.ts';
import { UrlStagings } from './url-uploads/urlStagings.ts';

export interface TransfersOptions
  extends Pick<UploadServices, 'session' | 'identity' | 'cancelledUploads' | 'workbench' | 'getMainWindow'> {
  shell: Shell;
  clients: S3ClientManager;
  network: DownloadServices['network'];
  work: BackgroundWork;
  transferJournal: TransferJournal;
  onCliIdentityChanged(change: CliIdentityChange): void;
}

/** Makes uploads and downloads ready, and answers all that the window asks about them. */
export function registerTransfers(options: TransfersOptions): void {
  const { shell, clients, identity, network, work, transferJournal, getMainWindow, onCliIdentityChanged } =
    options;
  const urlRecords = openUrlSpoolRecords(shell);
  const resumeJournal = new ResumeJournal(shell.userDataFolder);
  const manager = new UploadWorkerManager({
    resumeJournal,
    transferJournal,
    clients,
    identity,
    getMainWindow,
    onCliIdentityChanged,
  });
  const urlStagings = new UrlStagings({ records: urlRecords, network });
  const uploads = new Uploads({
    ...options,
    manager,
    resumeJournal,
    urlRecords,
    urlStagings,
  });
  work.register(uploads);
  registerUploads(shell.requests, { ...options, uploads });
  const downloads = new ActiveDownloads();
  work.register({
    name: 'downloads',
    requests: downloadRequests,
    stop: downloads.stop,
    isActive: downloads.isActive,
    // What has been received stays, and a retry goes on from there.
    suspend: downloads.stop,
    longestSuspend: 5000,
    describeWork: () => (downloads.hasActiveDownloads() ? { phrase: 'downloads', rank: 2 } : undefined),
  });
  registerDownloads(shell.requests, { ...options, downloads });
  registerMultiDownloadIPCHandlers({ ...options, downloads });
  registerTransferSettings(shell.requests, {
    transferJournal,
    resumeJournal,
    manager,
    urlRecords,
    countUrlFetches: () => uploads.countUrlFetches(),
    haltDownload: (transferId) => downloads.cancelDownloadByTag(transferId),
  });
}
