import { uploadRequests } from '@corvane/bridge/transfers/uploads.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answer } from '../../answer.ts';
import { registerHandlers } from '../../bridge.ts';
import { showUploadDialog } from './showUploadDialog.ts';
import type { UploadServices } from './uploadServices.ts';
import type { Uploads } from './uploads.ts';

export interface RegisterUploadsOptions extends Pick<UploadServices, 'session' | 'shell' | 'getMainWindow'> {
  uploads: Uploads;
}

/** Answers the window's requests about uploads of local files. */
export function registerUploads(requests: RequestRegistry, options: RegisterUploadsOptions): void {
  const { uploads, session, getMainWindow } = options;
  const { startUrlUpload: _, ...served } = uploadRequests;
  const done = (otherwise: string, work: () => Promise<void>) =>
    answer(otherwise, async () => {
      await work();
      return {};
    });

  registerHandlers(
    requests,
    served,
  )({
    showUploadDialog: (selection) => showUploadDialog(options, selection),
    startFileUploads: (request) => uploads.startFileUploads(request),
    retryFileUpload: (request) => uploads.retryFileUpload(request),
    pauseUpload: (upload) => done('Failed to pause upload', () => uploads.pauseUpload(upload)),
    cancelUpload: (upload) => done('Failed to cancel upload', () => uploads.cancelUpload(upload)),
    cancelAllUploads: () => uploads.cancelAllUploadsForSession(),
    hasActiveUploads: () => ({ hasActive: uploads.hasActiveUploads() }),
    resumePendingUploads: () =>
      done('Failed to resume uploads', async () => {
        if (!session.s3) throw new Error('S3 client not initialized.');
        if (!getMainWindow()) throw new Error('Application window not available.');
        await uploads.resumeAllPendingUploads();
      }),
  });
}
