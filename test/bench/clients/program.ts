import { basename } from 'node:path';
import type { UploadSessionOutcome } from '@corvane/bridge/transfers/uploads.ts';
import { answerDialogs } from '../../support/dialogAnswers.ts';
import type { RunningApp } from '../../support/launchApp.ts';
import type { TransferClient } from './transferClient.ts';

/** The program itself, asked by its window. */
export function programClient({ page, context }: RunningApp, bucketName: string): TransferClient {
  const upload = (path: string, s3BasePrefix: string, name: string) =>
    page.evaluate(
      async (request) => {
        const session = Promise.withResolvers<UploadSessionOutcome>();
        const stopListening = api.onUploadSessionComplete(session.resolve);
        const start = performance.now();
        const reply = await api.startFileUploads(request);
        if (!reply.success) throw new Error(reply.error);
        const { overallSuccess, results } = await session.promise;
        const time = performance.now() - start;
        stopListening();
        if (!overallSuccess) throw new Error(results.find(({ success }) => !success)?.error);
        return time;
      },
      { bucketName, s3BasePrefix, items: [{ path, name }] },
    );
  return {
    name: 'Corvane',
    uploadFile: (file, key) => upload(file, key.slice(0, -basename(key).length), basename(key)),
    uploadFolder: (folder, prefix) => upload(folder, '', prefix.slice(0, -1)),
    async downloadFile(key, file) {
      answerDialogs(context, [{ save: file }]);
      // The time that a user takes to choose the place does not count.
      const chosen = context
        .waitForEvent('page')
        .then((dialog) => dialog.waitForEvent('close'))
        .then(() => performance.now());
      chosen.catch(() => {});
      const reply = await page.evaluate((object) => api.downloadObject(object), { bucketName, key });
      if (!reply.success) throw new Error(reply.error);
      return performance.now() - (await chosen);
    },
  };
}
