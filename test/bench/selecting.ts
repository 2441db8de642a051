/*
 * Compares how the S3 Select dialog copes with a short result and with one of 10 MB. Two CSV
 * objects are made in memory and served from a thread, and the app queries them in turn through
 * its real menus and buttons. Each query gives the time until the table shows and the frames of a
 * scroll, of which the longest is kept. The medians of both objects are printed, and then their
 * ratio.
 */
import type { Page } from 'playwright-core';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { formatTime, median } from './figures.ts';
import { scrollToAndFro } from './scrolling.ts';
import { startServerThread } from './serverThread.ts';

const bucketName = 'bench';
const rounds = 9;
/** How far the results are scrolled in each direction, in pixels. */
const distance = 20_000;
/**
 * The comma inside the quoted name makes the reader of the CSV respect quotes. `rowOf(250)` starts
 * with `250,"Customer, number 250"` and has 2.5 as its amount.
 */
const rowOf = (index: number) =>
  `${index},"Customer, number ${index}",2026-07-18T08:00:00Z,${index / 100},sent,"a note of some length"\n`;
const few = Array.from({ length: 100 }, (_, index) => rowOf(index)).join('');
let many = few;
// Goes on from index 100, so the long file starts with the very rows of the short one. The rows
// are ASCII, so the length is also the size in bytes, and it passes the bound by less than one
// row.
for (let index = 100; many.length < 10_485_000; index++) many += rowOf(index);

// Measures the longest result that a query can have beside a short one.
console.log(`
Results of 100 rows and of 10 MB take turns in Corvane's S3 Select dialog, on a small S3 server: how long a query takes to
show them, and the longest frame while a fast wheel scrolls them (the median of ${rounds} times each). Other programs that
run meanwhile spoil the figures.
`);
await using server = await startServerThread({
  buckets: { [bucketName]: { 'few.csv': few, 'many.csv': many } },
});
await using app = await launchApp();
await signInToServer(app.page, server);
await app.page.reload();
// Whoever skips the question about their work is not offered queries.
await app.page.getByRole('button', { name: 'Show everything' }).click();
await app.page.getByRole('button', { name: `Select bucket: ${bucketName}` }).click();
const measured = ['few.csv', 'many.csv'].map((key) => ({
  key,
  times: [] as number[],
  longest: [] as number[],
}));
// Runs ten times for nine that count, as round 0 is left out below.
for (let round = 0; round <= rounds; round++) {
  for (const { key, times, longest } of measured) {
    const { time, frames } = await query(app.page, key);
    // The first time is for the program to warm up.
    if (!round) continue;
    times.push(time);
    longest.push(Math.max(...frames));
  }
}
for (const { key, times, longest } of measured) {
  console.log(`  ${key}: shown after ${formatTime(median(times))}`);
  console.log(
    `    the longest frame while it scrolls  ${formatTime(median(longest))}   (${longest.map((time) => time.toFixed(0)).join(', ')})`,
  );
}
/**
 * In the order of the keys above: the short file first, then the long one.
 */
const [short, long] = measured.map(({ longest }) => median(longest));
console.log(
  `  The longest frame of 10 MB is ${(long! / short!).toFixed(2)} times that of 100 rows; at most 1.5 times is the goal.`,
);

/** Queries an object and scrolls what was found. */
async function query(page: Page, key: string): Promise<{ time: number; frames: number[] }> {
  await page.getByRole('row', { name: `Open object ${key}` }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Query with S3 Select' }).click();
  const dialog = page.getByRole('dialog', { name: 'S3 Select Query' });
  // The clock starts when the dialog is open already, so the menu does not count, only the query
  // and the drawing of its table.
  const start = performance.now();
  await dialog.getByRole('button', { name: 'Run query' }).click();
  const table = dialog.getByRole('table', { name: 'Results' });
  await table.waitFor();
  const time = performance.now() - start;
  // The table's parent is what scrolls. A short result is scrolled several times to cover a like
  // distance: with 2,000 pixels to go, ten times down and up.
  const frames = await scrollToAndFro(page, table.locator('..'), distance);
  await page.keyboard.press('Escape');
  // The next query opens a dialog of its own, so this one has to be gone first, or the locators
  // could find the old table.
  await dialog.waitFor({ state: 'detached' });
  return { time, frames };
}
