/*
 * Connects finished upload and download services to the window's requests and to the registry of
 * background work. The services arrive ready-made in `transfers`; `registerTransfers` only passes
 * them on, so it has to run after they are built.
 */
import { downloadRequests } from '@corvane/bridge/transfers/downloads.ts';
import type { Shell } from '@corvane/shell';
import type { BackgroundWork, S3ClientManager } from '../connections/index.ts';
import type { Transfers } from './createTransfers.ts';
import { type DownloadServices, registerDownloads } from './downloads/index.ts';
import { registerMultiDownloadIPCHandlers } from './multi-downloads/registerMultiDownloads.ts';
import { registerTransferSettings } from './transfer-journal/registerTransferSettings.ts';
import type { TransferJournal } from './transfer-journal/transferJournal.ts';
import { registerUploads, type UploadServices } from './uploads/index.ts';

interface TransfersOptions extends Pick<UploadServices, 'session' | 'identity' | 'getMainWindow'> {
  shell: Shell;
  clients: S3ClientManager;
  network: DownloadServices['network'];
  work: BackgroundWork;
  transferJournal: TransferJournal;
  transfers: Transfers;
}

/** Answers all that the window asks about uploads and downloads. */
export function registerTransfers(options: TransfersOptions): void {
  const { shell, work, transferJournal, transfers } = options;
  const { uploads, downloads } = transfers;
  work.register(uploads);
  registerUploads(shell.requests, { ...options, uploads });
  // `uploads` is registered as it is, while the entry for downloads is put together here from
  // single functions of the service.
  work.register({
    name: 'downloads',
    requests: downloadRequests,
    stop: downloads.stop,
    isActive: downloads.isActive,
    // What has been received stays, and a retry goes on from there.
    suspend: downloads.stop,
    longestSuspend: 5000,
    // Undefined stands for no work to describe, so the phrase appears only while a download is
    // active.
    describeWork: () => (downloads.hasActiveDownloads() ? { phrase: 'downloads', rank: 2 } : undefined),
  });
  registerDownloads(shell.requests, { ...options, downloads });
  // `transfers` is spread last, so its members win over options of the same name.
  registerMultiDownloadIPCHandlers({ ...options, ...transfers });
  registerTransferSettings(shell.requests, {
    ...transfers,
    transferJournal,
    countUrlFetches: () => uploads.countUrlFetches(),
    // The wrapper passes on the id alone and keeps `downloads` as the receiver of the call.
    haltDownload: (transferId) => downloads.cancelDownloadByTag(transferId),
  });
}
