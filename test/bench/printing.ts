/*
 * Drives the program's window against a local AWS to find how far printed output holds up its
 * frames. Each turn fills in code that prints about the given size, approves the run and takes the
 * longest frame until the output is drawn. The turns share one page and one dialog, so they must
 * follow one another. The temporary folder links both sides: the program gets it as TMPDIR, and
 * the run to approve is looked for there.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { provideMoto } from '../../scripts/lib/outside.ts';
import { startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';
import { findRunReview } from '../support/runReview.ts';
import { formatTime, median } from './figures.ts';
import { watchFrames } from './frames.ts';

const rounds = 7;
const lineLength = 100;
const sizes = { '5 KiB': 5 * 1024, '5 MiB': 5 * 1024 ** 2 };

console.log(`
Programs that print ${Object.keys(sizes).join(' and ')} take turns in Corvane's code generator: the longest frame from the approval until
the output is shown (the median of ${rounds} times each). Other programs that run meanwhile spoil the figures.
`);
provideMoto();
const TMPDIR = mkdtempSync(join(tmpdir(), 'corvane-printing-'));
await using aws = await startLocalAws();
await aws.client().send(new CreateBucketCommand({ Bucket: 'bench' }));
await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1', TMPDIR } });
const { page } = app;
await page.getByRole('button', { name: 'Select bucket: bench' }).hover();
await page.getByRole('button', { name: 'Actions for bucket bench' }).click();
await page.getByRole('menuitem', { name: 'Execute Code' }).click();
const dialog = page.getByRole('dialog', { name: 'Generate S3 Code' });

const longest = Object.entries(sizes).map(([name, size]) => ({ name, size, times: [] as number[] }));
// Counts from 0 to 7, which makes eight turns for each size and leaves seven times. Both sizes
// have their turn in every round, so a slow spell of the machine is less likely to strike just
// one.
for (let round = 0; round <= rounds; round++) {
  for (const { name, size, times } of longest) {
    const time = await longestFrameOf(size);
    // The first time is for the program to warm up.
    if (!round) continue;
    times.push(time);
    if (round === rounds)
      console.log(
        `  ${name}: ${formatTime(median(times))}   (${times.map((each) => each.toFixed(0)).join(', ')})`,
      );
  }
}
/**
 * Relies on the order in `sizes`: the small one has to come first for the ratio below.
 */
const [short, long] = longest.map(({ times }) => median(times));
console.log(
  `  The longest frame of 5 MiB is ${(long! / short!).toFixed(2)} times that of 5 KiB; at most 1.5 times is the goal.`,
);
rmSync(TMPDIR, { recursive: true, force: true });

async function longestFrameOf(size: number): Promise<number> {
  // For 5 KiB this gives 51 - 1 = 50 lines, each of 99 letters and a line break: 5,000 bytes, a
  // little under the size.
  const lines = Math.floor(size / lineLength) - 1;
  await dialog
    .getByRole('textbox', { name: 'Code' })
    .fill(`for (let line = 0; line < ${lines}; line++) console.log('x'.repeat(${lineLength - 1}));`);
  await dialog.getByRole('button', { name: 'Execute', exact: true }).click();
  const { approve } = await findRunReview(TMPDIR);
  await approve();
  const stop = await watchFrames(page);
  // Not by its text: the search for that would read all that was printed, and hold up the window.
  await dialog.locator('[data-slot=badge][data-variant=success]').waitFor();
  // Until the browser has drawn it.
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 500)));
  return Math.max(...(await stop()));
}
