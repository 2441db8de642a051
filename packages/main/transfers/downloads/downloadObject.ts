/*
 * Takes one download from the request to the reply. `downloadObject` settles the destination,
 * makes sure that the signed-in owner may use it, and claims the place; `saveObject` then
 * registers the download so that it can be stopped, runs it, and turns its end into a report and a
 * reply. A failed transfer is thus answered with `success: false` instead of a rejection.
 */
import { join } from 'node:path';
import type { VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import {
  type DownloadReply,
  type DownloadRequest,
  saveDialogClosed,
} from '@corvane/bridge/transfers/downloads.ts';
import type { Page, Shell } from '@corvane/shell';
import { refuseOtherOwner } from '../../connections/index.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { refuse } from '../../requests/answer.ts';
import { validateFilePath } from '../uploads/localPathPolicy.ts';
import { type ActiveDownloads, destinationTaken } from './activeDownloads.ts';
import { askDestination, type DestinationServices, placeOf } from './destination.ts';
import {
  type DownloadAddress,
  DownloadReport,
  findEarlierDownload,
  type ReportServices,
} from './downloadReport.ts';
import { downloadSingleObject } from './downloadSingleObject.ts';
import { describeDownloadFailure, reasonOf } from './failures.ts';
import { interruptedDownload } from './interruptedDownloads.ts';
import { fileMark } from './moveIntoPlace.ts';
import { RangeReceiver } from './receiving/rangeReceiver.ts';
import { discardSingleObjectDownload, partialLengthOf } from './resumeState.ts';
import { type ConnectionServices, sessionConnection } from './sessionConnection.ts';

export interface DownloadServices extends DestinationServices, ReportServices, ConnectionServices {
  shell: DestinationServices['shell'] & Pick<Shell, 'userDataFolder'>;
  clients: ReportServices['clients'] & ConnectionServices['clients'];
  identity: ReportServices['identity'];
  downloads: ActiveDownloads;
}

const canceledByUser = 'Download canceled by user';

/**
 * Saves an object, or a past version of it, where the user wants it. The window is kept informed, and so is the list of
 * transfers unless it is a past version.
 */
export async function downloadObject(
  { bucketName, key, versionId, destPath }: DownloadRequest & VersionedAddress,
  page: Pick<Page, 'send'>,
  services: DownloadServices,
): Promise<DownloadReply> {
  if (!bucketName || !key) return refuse('bucketName & key required.');
  const { downloads, identity } = services;
  // Read before the first wait: the save dialog can stay open for long, and somebody else may have
  // signed in when it closes.
  const asker = identity.currentOwner();
  const known = destPath?.trim();
  // A path of nothing but blanks is trimmed to an empty text and counts as none, so the user is
  // asked.
  const choice = known ? Promise.resolve(known) : askDestination({ key, versionId }, services);
  // While the user chooses a place, its thread gets ready.
  RangeReceiver.prepare(choice);
  const filePath = await choice;
  if (!filePath) return refuse(saveDialogClosed);
  // The mark is taken before the transfer begins and goes along as `replaced`, so it describes the
  // file that was there at that time.
  const [replaced, place] = await Promise.all([fileMark(filePath), placeOf(filePath)]);
  const address = { bucket: bucketName, key, versionId, filePath };
  // From here to the first request nothing waits, so that nobody else is signed in by then.
  const refusal = known
    ? refusalOf(address, services)
    : asker && refuseOtherOwner(asker, identity.currentOwner());
  if (refusal) return refuse(refusal);
  // Stands before the `try`, since a refused request must not reach the `finally`: that would
  // release the place which the other download still holds.
  if (!downloads.takeDestination(place)) return refuse(destinationTaken);
  try {
    return await saveObject({ ...address, replaced }, page, services);
  } finally {
    downloads.leaveDestination(place);
  }
}

/** Why a file cannot be downloaded again without asking where to save it. */
function refusalOf(
  address: DownloadAddress,
  { transferJournal, identity, shell }: DownloadServices,
): string | undefined {
  const { bucket, key, filePath } = address;
  const isAllowed = (path: string) => validateFilePath(path, shell.userDataFolder, 'write').valid;
  if (!transferJournal.isRecordedDownloadDestination(bucket, key, filePath, isAllowed)) {
    return "This file location wasn't chosen in the save dialog for this object. Download it again from the bucket to choose where to save it.";
  }
  // Another storage can have a bucket and an object of the same names.
  return refuseOtherOwner(findEarlierDownload(transferJournal, address) ?? {}, identity.currentOwner());
}

async function saveObject(
  { replaced, ...address }: DownloadAddress & { replaced: string },
  page: Pick<Page, 'send'>,
  services: DownloadServices,
): Promise<DownloadReply> {
  const { downloads, shell } = services;
  const { bucket, key, versionId, filePath } = address;
  const resumeStateDir = join(shell.userDataFolder, 'download-resume');
  const abort = new AbortController();
  let isCancelled = false;
  const id = downloads.beginDownload((reason) => {
    // Once the user has cancelled, a shutdown that follows cannot turn it back into a pause, which
    // would keep the partial file.
    isCancelled ||= reason === 'user';
    abort.abort();
  });
  const report = new DownloadReport(address, page, services);
  // Runs at once and again after the start, as the report may have no `transferId` before then.
  // The tag is what `cancelDownloadByTag` finds the download by.
  const nameDownload = () => report.transferId && downloads.tagDownload(id, report.transferId);
  nameDownload();

  try {
    const { totalBytes, resumedFromOffset } = await downloadSingleObject({
      ...address,
      replaced,
      ...sessionConnection(services),
      resumeStateDir,
      signal: abort.signal,
      onDiscardPartial: (reason) =>
        console.warn(`[IPC downloadObject] Discarding unsafe partial for ${key}: ${reason}`),
      onStart({ totalBytes, resumeOffset }) {
        report.start(totalBytes, resumeOffset);
        nameDownload();
        const from = resumeOffset ? `Resuming at byte ${resumeOffset} of` : 'Starting';
        console.log(`[IPC downloadObject] ${from} ${key} from bucket ${bucket}`);
      },
      onProgress: (bytes) => report.progress(bytes),
      onOffline: () => report.waitForNetwork(),
    });
    report.complete(totalBytes);
    return { success: true, filePath, resumed: resumedFromOffset > 0 };
  } catch (error) {
    console.error(
      `[IPC downloadObject] Error downloading object ${key} from bucket ${bucket}: ${describeDownloadFailure(error)}`,
    );
    // Only a cancel by the user throws the partial file away. It has to happen before the length
    // is read, or the transfer would be listed as resumable with nothing left to resume.
    if (isCancelled) await discardSingleObjectDownload(filePath, resumeStateDir);
    const resumable = (await partialLengthOf(filePath)) > 0;
    const code = extractAwsErrorCode(error);
    // The signal is aborted after a cancel as well as after a shutdown, so the cancel must be told
    // apart first; what is left after both cases is a real failure.
    if (isCancelled) {
      report.fail({ status: 'canceled', error: canceledByUser, resumable });
      return { success: false, error: canceledByUser, code, manuallyCanceled: true };
    }
    const message = reasonOf(error, versionId);
    if (abort.signal.aborted) {
      report.fail(interruptedDownload(resumable));
      return { success: false, error: message, code, paused: true };
    }
    report.fail({ status: 'failed', error: message || 'Download failed', resumable });
    return { success: false, error: message || 'Unknown error downloading object.', code };
  } finally {
    // Comes after the partial file has been dealt with and the end reported, because
    // `ActiveDownloads.stop` lets a logout go on once this has resolved its promise.
    downloads.endDownload(id);
  }
}
