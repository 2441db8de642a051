/*
 * Connects the window's upload requests to the Uploads object and the upload dialog. Handlers
 * whose method has a result pass it on, while pausing, cancelling one upload and resuming go
 * through a shared wrapper that answers with an empty object.
 */
import { uploadRequests } from '@corvane/bridge/transfers/uploads.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answer } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { showUploadDialog, type UploadDialogServices } from './showUploadDialog.ts';
import type { UploadServices } from './uploadServices.ts';
import type { Uploads } from './uploads.ts';

interface RegisterUploadsOptions extends UploadDialogServices, Pick<UploadServices, 'session'> {
  uploads: Uploads;
}

/** Answers the window's requests about uploads. */
export function registerUploads(requests: RequestRegistry, options: RegisterUploadsOptions): void {
  const { uploads, session, getMainWindow } = options;
  // The empty object is returned only once the work has finished; a rejection goes to answer,
  // along with the text for that action.
  const done = (otherwise: string, work: () => Promise<void>) =>
    answer(otherwise, async () => {
      await work();
      return {};
    });

  registerHandlers(
    requests,
    uploadRequests,
  )({
    showUploadDialog: (selection) => showUploadDialog(options, selection),
    startFileUploads: (request) => uploads.startFileUploads(request),
    startUrlUpload: (request) => uploads.startUrlUpload(request),
    retryFileUpload: (request) => uploads.retryFileUpload(request),
    pauseUpload: (upload) => done('Failed to pause upload', () => uploads.pauseUpload(upload)),
    cancelUpload: (upload) => done('Failed to cancel upload', () => uploads.cancelUpload(upload)),
    cancelAllUploads: () => uploads.cancelAllUploadsForSession(),
    hasActiveUploads: () => ({ hasActive: uploads.hasActiveUploads() }),
    resumePendingUploads: () =>
      done('Failed to resume uploads', async () => {
        // Both conditions are read anew at each request, before any upload is resumed. Throwing
        // inside the wrapper gives them the same path as a failure of the resuming itself.
        if (!session.s3) throw new Error('S3 client not initialized.');
        if (!getMainWindow()) throw new Error('Application window not available.');
        await uploads.resumeAllPendingUploads();
      }),
  });
}
