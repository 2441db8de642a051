import { basename } from 'node:path';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import type { UploadSessionOutcome } from '@corvane/bridge/transfers/uploads.ts';
import { answerDialogs, type DialogAnswer } from '../../support/dialogAnswers.ts';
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
  /** When the user has answered the program's next question, whose time does not count. */
  const answered = async (answer: DialogAnswer) => {
    answerDialogs(context, [answer]);
    const dialog = await context.waitForEvent('page');
    await dialog.waitForEvent('close');
    return performance.now();
  };
  return {
    name: 'Corvane',
    uploadFile: (file, key) => upload(file, key.slice(0, -basename(key).length), basename(key)),
    uploadFolder: (folder, prefix) => upload(folder, '', prefix.slice(0, -1)),
    async downloadFile(key, file) {
      const chosen = answered({ save: file });
      chosen.catch(() => {});
      const reply = await page.evaluate((object) => api.downloadObject(object), { bucketName, key });
      if (!reply.success) throw new Error(reply.error);
      return performance.now() - (await chosen);
    },
    async downloadFolder(prefix, folder) {
      const start = performance.now();
      const selections = [{ key: prefix, isFolder: true }];
      const reply = await page.evaluate((request) => api.multiDownloadPlan(request), {
        bucketName,
        selections,
      });
      if (!reply.success) throw new Error(reply.error);
      const planned = performance.now() - start;
      const chosen = answered({ choose: [folder] });
      chosen.catch(() => {});
      await page.evaluate(async (planId) => {
        const ended = Promise.withResolvers<MultiDownloadJob>();
        const listen = (job: MultiDownloadJob) => {
          if (!['queued', 'running'].includes(job.status)) ended.resolve(job);
        };
        api.onMultiDownloadProgress(listen);
        const execution = await api.multiDownloadExecute({ planId, confirm: true, output: 'folder' });
        if (!execution.success) throw new Error(execution.error);
        const { status, error } = await ended.promise;
        api.offMultiDownloadProgress(listen);
        if (status !== 'completed') throw new Error(error);
      }, reply.plan.id);
      return planned + performance.now() - (await chosen);
    },
  };
}
