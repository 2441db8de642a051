import { downloadRequests } from '@corvane/bridge/transfers/downloads.ts';
import type { RequestRegistry } from '@corvane/shell';
import { registerHandler } from '../../bridge.ts';
import { type DownloadServices, downloadObject } from './downloadObject.ts';
import { markInterruptedDownloads } from './interruptedDownloads.ts';

/** Answers the window's request to save an object. Stopping one is answered with the list of transfers. */
export function registerDownloads(requests: RequestRegistry, services: DownloadServices): void {
  void markInterruptedDownloads(services.transferJournal);
  registerHandler(
    requests,
    downloadRequests.downloadObject,
  )((request, { page }) => downloadObject(request, page, services));
}
