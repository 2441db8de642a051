/*
 * Connects two requests of the window to the same download function: one names a destination path,
 * the other a version of the object. The page that asks is handed on with the services.
 */
import { downloadRequests } from '@corvane/bridge/transfers/downloads.ts';
import type { RequestRegistry } from '@corvane/shell';
import { refuse } from '../../requests/answer.ts';
import { registerHandler } from '../../requests/bridge.ts';
import { isKey } from '../../requests/inputs.ts';
import { type DownloadServices, downloadObject } from './downloadObject.ts';
import { markInterruptedDownloads } from './interruptedDownloads.ts';

/** Answers the window's requests to save an object. Stopping one is answered with the list of transfers. */
export function registerDownloads(requests: RequestRegistry, services: DownloadServices): void {
  // Not awaited, so the handlers below are registered without waiting for the journal.
  void markInterruptedDownloads(services.transferJournal);
  registerHandler(
    requests,
    downloadRequests.downloadObject,
  )(({ bucketName, key, destPath }, { page }) =>
    downloadObject({ bucketName, key, destPath }, page, services),
  );
  // Here all three values must pass the key check before a download begins; otherwise the request
  // is refused. No destination path is handed on.
  registerHandler(
    requests,
    downloadRequests.timeTravelDownloadAtVersion,
  )(({ bucketName, key, versionId }, { page }) =>
    [bucketName, key, versionId].every(isKey)
      ? downloadObject({ bucketName, key, versionId }, page, services)
      : refuse('bucketName, key, and versionId are required', 'InvalidParameter'),
  );
}
