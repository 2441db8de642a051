/*
 * Measures the running app by calling its `api` inside its window and answering the dialogs that
 * it opens. Uploads are timed within the page, from the call to the event that reports the end of
 * the session. Downloads are timed in this process, from the moment when the dialog has closed. A
 * folder is planned first by `startFolderDownload`, and the time of planning is added.
 */
import { basename } from 'node:path';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import type { UploadSessionOutcome } from '@corvane/bridge/transfers/uploads.ts';
import type { BrowserContext } from 'playwright-core';
import { answerDialogs, type DialogAnswer } from '../../support/dialogAnswers.ts';
import type { RunningApp } from '../../support/launchApp.ts';
import type { TransferClient } from './transferClient.ts';

/** The program itself, asked by its window. */
export function programClient(app: RunningApp, bucketName: string): TransferClient {
  const { page, context } = app;
  // Playwright sends the inner function to the page as text, so it can use only its argument and
  // what the page itself has, not the variables around it.
  const upload = (path: string, s3BasePrefix: string, name: string) =>
    page.evaluate(
      async (request) => {
        const session = Promise.withResolvers<UploadSessionOutcome>();
        // Listens before the upload starts, so that even a very short session cannot end unheard.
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
    // Splits the key at its last slash: "a/b.txt" becomes the prefix "a/" and the name "b.txt".
    uploadFile: (file, key) => upload(file, key.slice(0, -basename(key).length), basename(key)),
    // The folder is sent as one item that bears the prefix as its name, without the slash at its
    // end.
    uploadFolder: (folder, prefix) => upload(folder, '', prefix.slice(0, -1)),
    async downloadFile(key, file) {
      // Must come before the call that opens the dialog, or the dialog could appear before anybody
      // waits for it.
      const chosen = answerNext(context, { save: file });
      const reply = await page.evaluate((object) => api.downloadObject(object), { bucketName, key });
      if (!reply.success) throw new Error(reply.error);
      return performance.now() - (await chosen);
    },
    async downloadFolder(prefix, folder) {
      const { jobId, planned, chosenAt } = await startFolderDownload(app, bucketName, prefix, folder);
      await page.evaluate(async (id) => {
        const ended = Promise.withResolvers<MultiDownloadJob>();
        const listen = (job: MultiDownloadJob) => {
          // Progress of other jobs is ignored. Any status but these two is an end, whether good or
          // bad.
          if (job.id === id && !['queued', 'running'].includes(job.status)) ended.resolve(job);
        };
        api.onMultiDownloadProgress(listen);
        // The job may have ended before the listener was there, and then no further event would
        // come. The list of jobs covers that case; resolving twice does no harm.
        const reply = await api.multiDownloadListJobs();
        if (reply.success) reply.jobs.forEach(listen);
        const { status, error } = await ended.promise;
        api.offMultiDownloadProgress(listen);
        if (status !== 'completed') throw new Error(error);
      }, jobId);
      // Adds the planning to the time since the dialog closed, without the time for choosing: 300
      // ms of planning, a dialog closed at 5000 and an end at 9000 make 4300 ms.
      return planned + performance.now() - chosenAt;
    },
  };
}

/** Starts the download of a folder into another one, and answers how long the program took to find out what is in it. */
export async function startFolderDownload(
  { page, context }: Pick<RunningApp, 'page' | 'context'>,
  bucketName: string,
  prefix: string,
  folder: string,
): Promise<{ jobId: string; planned: number; chosenAt: number }> {
  const start = performance.now();
  const selections = [{ key: prefix, isFolder: true }];
  const planning = await page.evaluate((request) => api.multiDownloadPlan(request), {
    bucketName,
    selections,
  });
  if (!planning.success) throw new Error(planning.error);
  const planned = performance.now() - start;
  const chosen = answerNext(context, { choose: [folder] });
  const request = { planId: planning.plan.id, confirm: true, output: 'folder' } as const;
  const reply = await page.evaluate((request) => api.multiDownloadExecute(request), request);
  if (!reply.success) throw new Error(reply.error);
  return { jobId: reply.jobId, planned, chosenAt: await chosen };
}

/** Answers the program's next question, and tells when that was done: the time that a user takes does not count. */
export function answerNext(context: BrowserContext, answer: DialogAnswer): Promise<number> {
  answerDialogs(context, [answer]);
  const done = context
    .waitForEvent('page')
    .then((dialog) => dialog.waitForEvent('close'))
    .then(() => performance.now());
  // Keeps a rejection from counting as unhandled when the caller fails before it awaits this
  // promise. Whoever awaits `done` still gets the error.
  done.catch(() => {});
  return done;
}
