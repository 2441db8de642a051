/*
 * Takes three measurements one after another and writes them, with a description of the machine,
 * to a JSON file in the documentation's folder. Starts and copies are repeated and summed up by
 * median and 95th percentile, while the large bucket is opened once. The file is written after all
 * three have succeeded, so a failure leaves the earlier record as it was. Each measurement starts
 * what it needs and disposes of it, so that nothing is left running for the next.
 */
import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream, writeFileSync } from 'node:fs';
import { arch, cpus, release, totalmem, type } from 'node:os';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import type { Page } from 'playwright-core';
import packageFile from '../../package.json' with { type: 'json' };
import { launchApp } from '../support/launchApp.ts';
import { openBucket, signInToServer } from '../support/signInToServer.ts';
import { openFolder } from './folderOpening.ts';
import { startServerThread } from './serverThread.ts';
import { makeTransferFiles } from './transferFiles.ts';

/**
 * Starts from this script's own folder, so the working directory does not matter.
 */
const file = join(import.meta.dirname, '../../packages/renderer/docs/benchmarkRecord.json');
const starts = 10;
const copies = 7;
const objectCardinality = 1_000_000;
const transferMiB = 512;

// Measures what the page "Measured Benchmarks" of the documentation tells, and writes it down there.
console.log('\nThe figures for the documentation: starts of the program, a large bucket and a local copy');
const startup = await measureStarts();
const largeBucket = await measureLargeBucket();
const localTransfer = await measureCopies();
const record = {
  generatedAt: new Date().toISOString(),
  version: packageFile.version,
  system: {
    platform: `${type()} ${release()}`,
    arch: arch(),
    cpu: cpus()[0]!.model,
    memoryGiB: Math.round(totalmem() / 1024 ** 3),
  },
  measurements: { startup, largeBucket, localTransfer },
};
writeFileSync(file, `${JSON.stringify(record, undefined, 2)}\n`);
console.log(`  ${JSON.stringify(record.measurements)}`);

/** Starts the program with nothing known of an earlier one, until its window can be used. */
async function measureStarts() {
  const samples: number[] = [];
  for (let count = 0; count < starts; count += 1) {
    const start = performance.now();
    // The app is disposed of at the end of each pass, after its sample is taken: closing is not
    // counted, and no two starts overlap.
    await using app = await launchApp();
    await app.page.locator('[data-slot=app-shell]').waitFor();
    samples.push(rounded(performance.now() - start));
  }
  return summed(samples);
}

async function measureLargeBucket() {
  // A number in place of a text asks the server for that many made-up objects under the prefix.
  await using server = await startServerThread({ buckets: { bench: { 'all/': objectCardinality } } });
  await using app = await launchApp();
  const { page } = app;
  await signInToServer(page, server);
  await openBucket(page, 'bench');
  await page.getByRole('button', { name: 'Pages', exact: true }).click();
  const firstPageMs = rounded(await openFolder(page, 'all/'));
  // Counts the rows that are really shown, and has to do so before the page is turned.
  const pageSize = await page.locator('tr[aria-label^="Open object"]').count();
  // Somebody who has looked at the first page has given the second one time to come.
  await page.waitForTimeout(1000);
  const prefetchedNextPageMs = rounded(await turnPage(page));
  // The heap is measured last, when the window has shown both pages.
  return {
    objectCardinality,
    pageSize,
    firstPageMs,
    prefetchedNextPageMs,
    rendererHeapMiB: await heapOf(page),
  };
}

/** Answers how long it takes from the click to the frame with the next page's first file. */
async function turnPage(page: Page): Promise<number> {
  // Clicks and measures within the page, so the time holds no messages between this script and the
  // browser.
  return await page.getByRole('button', { name: 'Next', exact: true }).evaluate(async (next: HTMLElement) => {
    const first = () => document.querySelector('tr[aria-label^="Open object"]')?.getAttribute('aria-label');
    const before = first();
    const start = performance.now();
    next.click();
    // A changed name is not enough: while the table is empty, `first()` is undefined and differs
    // from `before` too. Each pass waits for one frame.
    while (first() === before || !first()) await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });
}

async function heapOf(page: Page): Promise<number> {
  const devTools = await page.context().newCDPSession(page);
  // Clears away what is no longer used, so that the figure shows what the window still holds.
  await devTools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devTools.send('Runtime.getHeapUsage');
  return rounded(usedSize / 1024 ** 2);
}

/** Copies a file as the program does, in a stream. Answers MiB a second. */
async function measureCopies() {
  using files = makeTransferFiles(transferMiB * 1024 ** 2, 0);
  const copy = join(files.folder, 'copy.bin');
  const samples: number[] = [];
  for (let count = 0; count < copies; count += 1) {
    const start = performance.now();
    await pipeline(createReadStream(files.big), createWriteStream(copy));
    // Reads the clock before the digests are made, so checking costs the sample nothing. A copy
    // that takes 400 ms counts as 512 / 0.4 = 1,280 MiB a second.
    samples.push(rounded(transferMiB / ((performance.now() - start) / 1000)));
    if ((await digestOf(copy)) !== (await digestOf(files.big)))
      throw new Error('The copy is not like its source.');
  }
  return { transferMiB, ...summed(samples) };
}

/**
 * Reads the file in pieces, so its whole content need not fit into memory. The digest may be taken
 * only once the pipeline has ended.
 */
async function digestOf(path: string): Promise<string> {
  const hash = createHash('sha256');
  await pipeline(createReadStream(path), hash);
  return hash.digest('hex');
}

/**
 * Keeps one decimal: 12.34 becomes 12.3.
 */
function rounded(value: number): number {
  return Math.round(value * 10) / 10;
}

/** The median and the 95th percentile are among the samples themselves. */
function summed(samples: number[]) {
  // Sorts a copy, so the record keeps the samples in the order in which they were taken.
  const sorted = samples.toSorted((a, b) => a - b);
  // Takes the nearest rank. Of 10 samples the median is the fifth and p95 the largest; of 7 they
  // are the fourth and the largest. For copies, where more is better, p95 is therefore the fastest
  // one.
  const at = (share: number) => sorted[Math.ceil(share * sorted.length) - 1]!;
  return { samples, median: at(0.5), p95: at(0.95) };
}
