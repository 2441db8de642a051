/*
 * Times adding a 1 GiB file to an encrypted vault and saving it again, while the window keeps
 * sending small requests. Each round first takes the idle times of those requests, then adds the
 * file, saves it, checks its size and deletes both copies, so that the next round starts alike.
 * The file dialogs are answered from outside the page while the page waits for them. Times,
 * request durations and loads gather in one record for each direction and are printed at the end.
 */
import { rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { answerNext } from './clients/program.ts';
import { median, printComparison, printLoad, printTimes } from './figures.ts';
import { type Load, watchLoad } from './programLoad.ts';
import { startServerThread } from './serverThread.ts';
import { makeTransferFiles } from './transferFiles.ts';

const bucketName = 'papers';
const length = 1024 ** 3;
const rounds = 3;

console.log(`
Corvane adds a file of 1 GiB to an encrypted vault, and saves it from there (the median of ${rounds} times). Meanwhile the window
asks for small things: twice their usual time is the goal. Other programs that run spoil the figures.
`);
// No small files are needed here, just the big one.
using files = makeTransferFiles(length, 0);
const saved = join(files.folder, 'saved.bin');
await using server = await startServerThread({ buckets: { [bucketName]: {} } });
await using app = await launchApp({ env: { TMPDIR: files.folder } });
const { page, context } = app;
await signInToServer(page, server);
const vaultId = await page.evaluate(async (bucketName) => {
  const password = 'four random little words';
  const vault = await api.zavuVaultInitialize({ bucketName, prefix: '', password });
  if (!vault.success) throw new Error(vault.error);
  return vault.vaultId;
}, bucketName);

const [adding, saving] = [newFigures(), newFigures()];
const otherwise: number[] = [];
for (let round = 0; round < rounds; round += 1) {
  // 20 batches of 100 make 2,000 idle requests a round, 6,000 in all.
  for (let count = 0; count < 20; count += 1) otherwise.push(...(await askForSmallThings()));

  // Set up before the page opens the dialog and awaited after it, since the page's call cannot end
  // until a file is chosen.
  const picked = answerNext(context, { choose: [files.big] });
  const fileId = await page.evaluate(async () => {
    const chosen = await api.zavuVaultChooseFile();
    if (!chosen.success) throw new Error('No file was chosen.');
    return chosen.fileId;
  });
  await picked;
  const add = async (input: { vaultId: string; fileId: string; runId: string }) => {
    const reply = await api.zavuVaultAddFile(input);
    if (!reply.success) throw new Error(reply.error);
    return reply.file.key;
  };
  // The key in the reply is what saving and deleting need later.
  const key = await measure(adding, page.evaluate(add, { vaultId, fileId, runId: 'adding' }));

  const named = answerNext(context, { save: saved });
  const save = async (input: { vaultId: string; key: string; runId: string }) => {
    const reply = await api.zavuVaultDownloadFile(input);
    if (!reply.success) throw new Error('It was not saved.');
  };
  const isSaved = page.evaluate(save, { vaultId, key, runId: 'saving' });
  // The clock starts after the dialog has been answered, so choosing the name is not part of the
  // time.
  await named;
  await measure(saving, isSaved);
  if (statSync(saved).size !== length) throw new Error('The saved file is not whole.');
  rmSync(saved);
  await page.evaluate((objects) => api.deleteObjects(objects), { bucketName, keys: [key] });
}
print('Adding 1 GiB to a vault', adding);
print('Saving 1 GiB from it', saving);

function newFigures() {
  return { times: [] as number[], requests: [] as number[], loads: [] as Load[] };
}

/** Notes how long the work takes, what it costs, and how long small requests take meanwhile. */
async function measure<Result>(
  { times, requests, loads }: ReturnType<typeof newFigures>,
  work: Promise<Result>,
): Promise<Result> {
  const start = performance.now();
  const loadSoFar = await watchLoad(app);
  let isDone = false;
  // Notes the time at the moment the work settles, not when the loop below next looks. It also
  // runs on failure, which ends the loop and lets the last line throw the error.
  const end = work.finally(() => {
    isDone = true;
    times.push(performance.now() - start);
  });
  // Batches follow one another without a pause. The last one may run on after the work has ended,
  // so a few of its requests can be idle ones.
  while (!isDone) requests.push(...(await askForSmallThings()));
  loads.push(await loadSoFar());
  return await end;
}

/** Answers how long each of some requests took. */
function askForSmallThings(): Promise<number[]> {
  // Measured in the page, one request after the other, so the way from this process to the page is
  // not included.
  return page.evaluate(async () => {
    const requests: number[] = [];
    while (requests.length < 100) {
      const asked = performance.now();
      await api.folderSyncHasActiveSyncs();
      requests.push(performance.now() - asked);
    }
    return requests;
  });
}

function print(what: string, { times, requests, loads }: ReturnType<typeof newFigures>): void {
  printTimes(what, median(times));
  printLoad(loads);
  printComparison('A small request of the window', [
    ['meanwhile', median(requests)],
    ['otherwise', median(otherwise)],
  ]);
}
