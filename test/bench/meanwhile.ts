/*
 * Compares how fast folders open in the app's window while a huge download runs and while it is
 * halted. One job is started, then resumed and halted in turn, and each state gets folders of its
 * own, so none is opened twice. The window must show the top of the bucket at the start, and is
 * brought back there at the end.
 */
import { mkdirSync } from 'node:fs';
import type { RunningApp } from '../support/launchApp.ts';
import type { BucketContent } from './bucket.ts';
import { startFolderDownload } from './clients/program.ts';
import { median, printComparison, printLoad } from './figures.ts';
import { openFolder } from './folderOpening.ts';
import { watchLoad } from './programLoad.ts';

const manyCount = 200_000;
/**
 * Three rounds with 10 folders for each state give 30 times for either median.
 */
const rounds = [0, 1, 2].map((round) => ({ calm: `${round}-calm/`, busy: `${round}-busy/` }));
const folders = Array.from({ length: 10 }, (_, index) => `${index}/`);

/** What the bucket has to hold for it. */
export const meanwhileContent: BucketContent = {
  'many/': manyCount,
  ...Object.fromEntries(
    rounds
      .flatMap(({ calm, busy }) => [calm, busy])
      .flatMap((group) => folders.map((folder) => [`open/${group}${folder}`, 1000])),
  ),
};

/** Measures how fast folders open while the program downloads very many objects, and what memory that takes. */
export async function measureMeanwhile(app: RunningApp, bucketName: string, folder: string): Promise<void> {
  const { page } = app;
  const enter = (name: string) => page.getByRole('row', { name: `Open folder ${name}`, exact: true }).click();
  const goUp = () => page.getByRole('button', { name: /^Up to/ }).click();
  // Expects the window in "open/" and leaves it there, so that groups can follow each other.
  const open = async (group: string) => {
    const times: number[] = [];
    await enter(group);
    for (const name of folders) {
      times.push(await openFolder(page, name));
      await goUp();
    }
    await goUp();
    return times;
  };

  // Throws if the folder exists already, so every run needs a new one.
  mkdirSync(folder);
  const loadSoFar = await watchLoad(app);
  const { jobId } = await startFolderDownload(app, bucketName, 'many/', folder);
  await enter('open/');
  const calm: number[] = [];
  const busy: number[] = [];
  for (const group of rounds) {
    // Playwright sends the function to the window as text: it can use its argument and what is
    // global there, but nothing from this module.
    await page.evaluate(resumeDownload, jobId);
    busy.push(...(await open(group.busy)));
    await page.evaluate((id) => api.multiDownloadHalt(id), jobId);
    calm.push(...(await open(group.calm)));
  }
  // Read before the job is discarded, so that the clearing up is not part of the load.
  const load = await loadSoFar();
  await page.evaluate((id) => api.multiDownloadDiscard(id), jobId);
  await goUp();
  printComparison(`Opening a folder of 1,000 keys`, [
    [`beside a download of ${manyCount.toLocaleString('en')} objects`, median(busy)],
    ['alone', median(calm)],
  ]);
  printLoad([load]);
}

/** Waits until objects arrive: first the program looks at what is there. */
async function resumeDownload(id: string): Promise<void> {
  const find = async () => {
    const reply = await api.multiDownloadListJobs();
    return reply.success ? reply.jobs.find((job) => job.id === id) : undefined;
  };
  // Taken before the job is resumed, so that objects arriving right afterwards count as progress.
  const before = (await find())!.completedObjects;
  await api.multiDownloadResume(id);
  for (;;) {
    const job = (await find())!;
    if (job.status === 'running' && job.completedObjects > before) return;
    // A completed job ends here too, so the download has to be large enough to outlast the last
    // busy round.
    if (job.status !== 'running') throw new Error(job.error);
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}
