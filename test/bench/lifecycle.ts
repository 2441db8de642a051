/*
 * Compares the settings of a bucket with 10 lifecycle rules and of one with 1000: how soon the tab
 * shows them, and how smoothly they scroll. Both buckets are filled on a local AWS before the
 * program starts. They then take turns in each round, so that a change in the machine's speed
 * affects both. The first round is kept apart, and medians of the others make the figures and the
 * final ratio.
 */
import {
  CreateBucketCommand,
  type LifecycleRule,
  PutBucketLifecycleConfigurationCommand,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';
import { formatTime, median } from './figures.ts';
import { scrollToAndFro } from './scrolling.ts';

const counts = [10, 1000];
const rounds = 9;
/** How far they scroll in each direction, in pixels. */
const distance = 20_000;
const bucketOf = (count: number) => `rules-${count}`;

// Measures the longest list of rules that S3 allows beside a short one.
console.log(`
Buckets with ${counts.join(' and ')} lifecycle rules take turns in Corvane's Bucket Settings, on a local AWS: how long the tab
takes to show them, and the longest frame while a fast wheel scrolls them (the median of ${rounds} times each). Other
programs that run meanwhile spoil the figures.
`);
await using aws = await startLocalAws();
const s3 = aws.client();
for (const count of counts) {
  await s3.send(new CreateBucketCommand({ Bucket: bucketOf(count) }));
  await s3.send(
    new PutBucketLifecycleConfigurationCommand({
      Bucket: bucketOf(count),
      LifecycleConfiguration: { Rules: Array.from({ length: count }, (_, index) => ruleOf(index)) },
    }),
  );
}

// Declared after the local AWS and so disposed before it: the program is gone when its server
// stops.
await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
/**
 * Has the order of `counts`, on which the final comparison relies.
 */
const measured = counts.map((count) => ({
  count,
  first: 0,
  again: [] as number[],
  longest: [] as number[],
  frames: 0,
}));
// Runs from 0 to 9, which makes ten rounds: round 0 to warm up and nine that are measured.
for (let round = 0; round <= rounds; round++) {
  for (const each of measured) {
    const time = await openRules(app.page, each.count);
    const frames = await scrollToAndFro(app.page, app.page.getByRole('tabpanel'), distance);
    // Closes the settings, so that the next visit has to open them and show the rules anew.
    await app.page.keyboard.press('Escape');
    // The first time is for the program to warm up.
    if (!round) each.first = time;
    else {
      each.again.push(time);
      each.longest.push(Math.max(...frames));
      // Overwritten each time, so the printed number of frames is that of the last round, while
      // the longest frames come from all nine.
      each.frames = frames.length;
    }
  }
}
for (const { count, first, again, longest, frames } of measured) {
  console.log(`  ${count} rules`);
  console.log(
    `    the tab shows them after         ${formatTime(first)}, and when it opens again after ${formatTime(median(again))}`,
  );
  console.log(
    `    the longest frame while they scroll  ${formatTime(median(longest))}   of ${frames} (${longest.map((time) => time.toFixed(0)).join(', ')})`,
  );
}
/**
 * The first is the bucket with 10 rules, the second the one with 1000. A ratio of 1 would mean
 * that the length of the list makes no difference.
 */
const [few, many] = measured.map(({ longest }) => median(longest));
console.log(
  `  The longest frame of many is ${(many! / few!).toFixed(2)} times that of few; at most 1.5 times is the goal.`,
);

/** A rule as they come: for a folder, with most of what a rule can do. */
function ruleOf(index: number): LifecycleRule {
  // Rules 0, 5, 10 and so on are disabled. Each rule has its own prefix and days, and expires
  // after its last transition: rule 999 moves objects after 1089 days and deletes them after 2999.
  return {
    ID: `keep-${index}-for-a-while`,
    Status: index % 5 ? 'Enabled' : 'Disabled',
    Filter: { Prefix: `projects/${index}/` },
    Transitions: [
      { Days: 30, StorageClass: 'STANDARD_IA' },
      { Days: 90 + index, StorageClass: 'GLACIER' },
    ],
    Expiration: { Days: 2000 + index },
    NoncurrentVersionExpiration: { NoncurrentDays: 30 },
    AbortIncompleteMultipartUpload: { DaysAfterInitiation: 7 },
  };
}

/** Opens the settings of a bucket and answers how many milliseconds after the click on the tab its rules were painted. */
async function openRules(page: Page, count: number): Promise<number> {
  // Without `exact`, the name with rules-10 would also fit the button of rules-1000, and the click
  // would fail on two matches.
  await page.getByRole('button', { name: `Select bucket: ${bucketOf(count)}`, exact: true }).click();
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  await page.getByRole('menuitem', { name: 'Settings', exact: true }).click();
  return await page.getByRole('tab', { name: 'Lifecycle' }).evaluate(async (tab: HTMLElement) => {
    const { promise: painted, resolve } = Promise.withResolvers<number>();
    const start = performance.now();
    // Set up before the click, so that rules which appear at once are not missed. One rule in the
    // document is enough to end the wait.
    const changes = new MutationObserver(() => {
      if (!document.querySelector('li[data-rule]')) return;
      changes.disconnect();
      // The timeout runs after the frame was painted, while the callback alone would come before
      // it.
      requestAnimationFrame(() => setTimeout(() => resolve(performance.now())));
    });
    changes.observe(document, { subtree: true, childList: true });
    // `click()` sends no mousedown of its own, so a tab that reacts to the press needs this event
    // as well.
    tab.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, button: 0 }));
    tab.click();
    return (await painted) - start;
  });
}
