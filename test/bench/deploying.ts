/*
 * Times how long the program and rclone take to update a site from the same folder, each in a
 * bucket of its own. Version 0 is first brought to both untimed and without delay, so the rounds
 * measure an update and not a first upload. In each round `build` rewrites the folder once,
 * outside both times, and then the two deploy it in turn. `prepare` makes the environment once,
 * and its id serves for all deployments.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';
import { siteDistribution } from '../support/siteDistribution.ts';
import { rcloneEnvironment, timeOf } from './clients/commands.ts';
import { median, printComparison } from './figures.ts';
import { makeTransferFiles } from './transferFiles.ts';

const rounds = 5;
const count = 2000;
const changed = 10;

console.log(`
Corvane and rclone take turns at bringing the next version of a site to its bucket: ${changed} of ${count} files have changed, and all
have a new time. AWS is 30 ms away (the median of ${rounds} times). Corvane also tells CloudFront.
`);

await using aws = await startLocalAws();
for (const Bucket of ['corvane', 'rclone']) await aws.client().send(new CreateBucketCommand({ Bucket }));
using files = makeTransferFiles(1, 0);
const folder = join(files.folder, 'dist');
mkdirSync(folder);
/** The same builds give the same files. */
const build = (version: number) => {
  // Only the first ten files carry the version. In round 3 file 4 repeats "4 3" and file 40 still
  // "40 0", so 1990 files keep their bytes although all are written anew.
  for (let index = 0; index < count; index++) {
    const text = `${index} ${index < changed ? version : 0}\n`;
    writeFileSync(join(folder, index ? `page-${index}.html` : 'index.html'), text.repeat(500));
  }
};
const env = rcloneEnvironment({ bench: aws });
/**
 * `--checksum` has rclone compare checksums and sizes instead of times, which would differ for all
 * files after a build.
 */
const rclone = () =>
  timeOf(
    'rclone',
    ['sync', folder, 'bench:rclone', '--checksum', '--transfers', '12', '--checkers', '16'],
    env,
  );

await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1', TMPDIR: files.folder } });
/**
 * Playwright sends the source of `prepare` to the page, so it may use only its argument and the
 * page's own globals.
 */
const environmentId = await app.page.evaluate(prepare, { folder, distribution: siteDistribution('corvane') });
build(0);
await deploy(app.page, environmentId);
await rclone();
// This matches all requests. It comes after the first uploads so that they needn't wait for it.
aws.fault(() => true, { delay: 30 });
const times = { program: [] as number[], rclone: [] as number[] };
for (let round = 1; round <= rounds; round++) {
  build(round);
  times.program.push(await deploy(app.page, environmentId));
  times.rclone.push(await rclone());
}
printComparison('Deploying', [
  ['Corvane', median(times.program)],
  ['rclone', median(times.rclone)],
]);

interface Site {
  folder: string;
  distribution: ReturnType<typeof siteDistribution>;
}

/** Makes an environment for the folder. Runs in the page. */
async function prepare({ folder, distribution }: Site): Promise<string> {
  const made = await api.createDistribution(distribution);
  if (!made.success) throw new Error(made.error);
  const environment = {
    name: 'Site',
    folder,
    distributionId: made.distribution.Id,
    startPage: 'index.html',
    followsSyncs: false,
  };
  const saved = await api.zavuPublishSaveEnvironment({ environment });
  if (!saved.success) throw new Error(saved.error);
  // Taking the first is right as long as the app starts without saved environments.
  return saved.environments[0]!.id;
}

/** Looks at the changes and deploys them. Answers how long that took, in milliseconds. */
function deploy(page: Page, id: string): Promise<number> {
  // The time covers both steps, finding the changes and deploying them. The plan's id ties the
  // second to the first.
  return page.evaluate(async (environmentId) => {
    const start = performance.now();
    const plan = await api.zavuPublishPlan({ environmentId });
    if (!plan.success) throw new Error(plan.error);
    const done = await api.zavuPublishDeploy({ planId: plan.planId, confirm: true });
    if (!done.success) throw new Error(done.error);
    return performance.now() - start;
  }, id);
}
