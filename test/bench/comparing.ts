/*
 * Measures how fast the app compares texts and folders, and prints the figures. It makes pairs of
 * texts, serves them from one bucket, and has `compareTexts` go through the pairs one after the
 * other before `compareFolders` runs once. All random numbers come from the shared `seed`, so the
 * order in which the texts are made matters: moving one changes those made after it.
 */
import type { Locator, Page } from 'playwright-core';
import { inThousands } from '../../packages/main/text/inThousands.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { openBucket, signInToServer } from '../support/signInToServer.ts';
import { formatTime, printLoad } from './figures.ts';
import { watchLoad } from './programLoad.ts';
import { spinWheel } from './scrolling.ts';
import { startServerThread } from './serverThread.ts';

const bucketName = 'texts';
const size = 5 * 1024 ** 2;
const objects = 200_000;
/** The same numbers in each run. */
let seed = 1;
/**
 * A multiplicative generator. The seed never becomes 0, since the modulus is prime, and the
 * products stay far below 2^53, so they are exact. The first seed is 48,271, which makes the first
 * user in the log 3271.
 */
const random = (below: number) => {
  seed = (seed * 48_271) % 2_147_483_647;
  return seed % below;
};

/** As many lines as an object may have that is compared. */
function textOf(lineAt: (index: number) => string): string {
  const lines: string[] = [];
  // Counts each line with its line break and stops once the size is reached. The cut below then
  // makes every text exactly `size` characters long, so its last line may be incomplete.
  for (let length = 0; length < size; length += lines.at(-1)!.length + 1) lines.push(lineAt(lines.length));
  return lines.join('\n').slice(0, size);
}

const log = textOf((index) => `2026-03-01 request ${index} of user ${random(5000)} took ${random(900)} ms`);
const numbers = textOf(() => `${random(10)}`);
/**
 * A function, so that each call draws new numbers and makes another text. The array is built anew
 * for every line, so two numbers are drawn even where only a bracket is used.
 */
const json = () =>
  textOf((index) => ['  {', `    "id": ${random(1e9)},`, `    "state": ${random(4)}`, '  },'][index % 4]!);
/**
 * Repeats one number along the line: 600 copies of nine digits and a comma are 6000 characters,
 * cut to 5000.
 */
const wide = textOf(() => `${random(1e9)},`.repeat(600).slice(0, 5000));
const letters = textOf(() => 'x'.repeat(size));

/**
 * The place of a pair in this list is also the number in the names of its objects.
 */
const pairs: Record<string, [left: string, right: string]> = {
  'A log and the same': [log, log],
  'A log and one with 500 other lines': [log, everyOther(log, 200)],
  'A log and one with a third of its lines changed': [log, everyOther(log, 3)],
  'Two JSON files that share only short lines': [json(), json()],
  'Millions of digits, a few of them changed': [numbers, everyOther(numbers, 10_000)],
  'Millions of digits, in another order': [numbers, textOf(() => `${random(10)}`)],
  'Lines of 5,000 characters, a third of them changed': [wide, everyOther(wide, 3)],
  'A single line, changed in its middle': [
    letters,
    `${letters.slice(0, size / 2)}y${letters.slice(size / 2 + 1)}`,
  ],
};

/** Changes one of so many lines, in its first character. */
function everyOther(text: string, distance: number): string {
  const lines = text.split('\n');
  for (let at = 0; at < lines.length; at += distance) lines[at] = lines[at]!.replace(/^./, '!');
  return lines.join('\n');
}

console.log(`
Corvane compares two texts of 5 MB each, and then a fast wheel scrolls through the differences. At last it compares two
folders of ${inThousands(objects)} objects. Other programs that run meanwhile spoil the figures.
`);
const texts = Object.values(pairs).flatMap(([left, right], index) => [
  [`${index}-left.txt`, left],
  [`${index}-right.txt`, right],
]);
/**
 * "b/" has one object more than "a/", and `compareFolders` waits for exactly this difference.
 */
const content = { ...Object.fromEntries(texts), 'a/': objects, 'b/': objects + 1 };
await using server = await startServerThread({ buckets: { [bucketName]: content } });
// Declared after the server and therefore closed before it, so the app does not lose its server
// while it runs.
await using app = await launchApp();
await signInToServer(app.page, server);
await openBucket(app.page, bucketName);
await app.page.keyboard.press('Control+K');
await app.page.keyboard.type('Compare two objects');
await app.page.getByRole('option', { name: 'Compare two objects' }).click();
for (const [index, what] of Object.keys(pairs).entries()) await compareTexts(app, what, index);
await compareFolders(app);
console.log('\n  100 ms at most is the goal for each frame');

/** Reads two texts, compares them and scrolls through both. */
async function compareTexts(app: RunningApp, what: string, index: number): Promise<void> {
  const { page } = app;
  // The load is watched from before the texts are read until the comparison is done; the scrolling
  // is not part of it.
  const loadSoFar = await watchLoad(app);
  for (const side of ['left', 'right']) {
    const object = page.getByRole('region', { name: `${side} object` });
    await object.getByLabel('Bucket name').fill(bucketName);
    await object.getByLabel('Object key').fill(`${index}-${side}.txt`);
    await object.getByRole('button', { name: 'Load' }).click();
    await page.getByText(`${side} loaded`).waitFor();
  }
  // The pane bears the name of the left object, which differs for each pair, so the result of an
  // earlier comparison cannot be taken for this one.
  const pane = page.getByRole('region', { name: `${bucketName}/${index}-left.txt` });
  const time = await timeComparison(page, pane);
  const load = await loadSoFar();
  printLine(what, time);
  printLoad([load]);

  // The wheel turns over the middle of the pane, because the element below the pointer is the one
  // that scrolls.
  const { x, y, width, height } = (await pane.boundingBox())!;
  const frames = await spinWheel(page, { x: x + width / 2, y: y + height / 2 }, [20_000, -10_000]);
  printLine('  its longest frame while it scrolls', Math.max(...frames));
}

async function compareFolders(app: RunningApp): Promise<void> {
  const { page } = app;
  await page.getByRole('tab', { name: 'Bucket Diff' }).click();
  for (const [side, prefix] of [
    ['left', 'a/'],
    ['right', 'b/'],
  ] as const) {
    const bucket = page.getByRole('region', { name: `${side} bucket` });
    await bucket.getByLabel('Bucket name').fill(bucketName);
    await bucket.getByLabel('Prefix').fill(prefix);
  }
  // Begins after the fields are filled, so that only the comparison itself is watched.
  const loadSoFar = await watchLoad(app);
  // The number in the title is part of the check: the result counts only when exactly one object
  // is found on the right alone.
  const time = await timeComparison(page, page.getByRole('region', { name: 'Only in Right (1)' }));
  printLine(`Two folders of ${inThousands(objects)} objects`, time);
  printLoad([await loadSoFar()]);
}

/** Answers how many milliseconds after the click its result was there. */
async function timeComparison(page: Page, result: Locator): Promise<number> {
  const start = performance.now();
  // Playwright waits until the button can be clicked, and that wait counts too. A result that
  // takes longer than two minutes throws.
  await page.getByRole('button', { name: 'Compare' }).click();
  await result.waitFor({ timeout: 120_000 });
  return performance.now() - start;
}

function printLine(what: string, time: number): void {
  console.log(`  ${what.padEnd(58)}${formatTime(time).padStart(9)}`);
}
