/*
 * Times two kinds of copying: many small objects between two buckets of one server, beside the
 * bare SDK, and one large object between two servers, beside rclone. The servers start first, then
 * the app signs in and gets an account for each of them, and `copyInProgram` names its ends by the
 * ids of those accounts. The two sides of a comparison run one after the other within a round, so
 * they don't compete for the machine. Each round writes under a name of its own, and round 0 is
 * left out of the medians.
 */
import {
  CopyObjectCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  paginateListObjectsV2,
} from '@aws-sdk/client-s3';
import type { CrossProfileTransferRequest } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { Page } from 'playwright-core';
import { inLanes } from '../../packages/main/async/inLanes.ts';
import type { ServerAddress } from '../aws/environment.ts';
import { launchApp } from '../support/launchApp.ts';
import { openBucket, signInToServer } from '../support/signInToServer.ts';
import { rcloneEnvironment, timeOf } from './clients/commands.ts';
import { createSdkClient } from './createSdkClient.ts';
import { median, printComparison, printLoad, printTimes } from './figures.ts';
import { watchLoad } from './programLoad.ts';
import { startServerThread } from './serverThread.ts';
import { startTransferServer } from './transferServer.ts';

const count = 2000;
const bigSize = 2 * 1024 ** 3;
/**
 * The program gets this as an option of its job and `copyWithSdk` as its number of lanes. The
 * figures compare like with like only while both use the same one.
 */
const concurrency = 6;
/** All are slower at first. */
const rounds = 4;

// The bare SDK sends the same requests for each object as the program, and as many of them at once.
console.log(`
Corvane and the AWS SDK's bare client take turns at copying ${count} small objects, ${concurrency} at a time, to another bucket of a small S3
server, 30 ms away as a near Region is. Then Corvane and rclone take turns at sending 2 GiB from one server to another (the
median of ${rounds - 1} times). Other programs that run meanwhile spoil the figures.
`);
const small = Object.fromEntries(Array.from({ length: count }, (_, index) => [`small/${index}.txt`, 'text']));
await using server = await startServerThread({ delay: 30, buckets: { here: small, there: {} } });
// The film is given as a mere length, so no buffer of 2 GiB is built here.
await using from = await startTransferServer({ here: { 'big/film.bin': { length: bigSize } } });
await using to = await startTransferServer({ there: {} });
const client = createSdkClient(server);
try {
  await using app = await launchApp();
  await signInToServer(app.page, server);
  // Once it is shown, the window has saved its own empty list of accounts.
  await openBucket(app.page, 'here');
  // The names in this record become the ids of the accounts. Renaming one here means renaming it
  // in the calls of `copyInProgram` below.
  await saveAccounts(app.page, { server, from, to });

  const [program, sdk]: [number[], number[]] = [[], []];
  // `watchLoad` is called before the work and answers a function that ends the watch. The load
  // therefore covers round 0 and the SDK's turns too, unlike the medians.
  const smallLoad = await watchLoad(app);
  for (let round = 0; round < rounds; round++) {
    program.push(await copyInProgram(app.page, ['server', 'small/'], ['server', `program-${round}/`], count));
    sdk.push(await copyWithSdk(`sdk-${round}/`));
  }
  // Without round 0 three times are left, so the median is a measured one: of 900, 500, 520 and
  // 510 ms it is 510.
  printTimes(
    `Copying ${count} small objects within one server`,
    median(program.slice(1)),
    median(sdk.slice(1)),
  );
  printLoad([await smallLoad()]);

  const [relayed, rclone]: [number[], number[]] = [[], []];
  // These names are the remotes in rclone's arguments, `from:` and `to:`.
  const env = rcloneEnvironment({ from, to });
  const bigLoad = await watchLoad(app);
  for (let round = 0; round < rounds; round++) {
    relayed.push(await copyInProgram(app.page, ['from', 'big/'], ['to', `program-${round}/`], 1));
    rclone.push(
      await timeOf('rclone', ['copyto', 'from:here/big/film.bin', `to:there/rclone-${round}`], env),
    );
  }
  printComparison('Sending 2 GiB from one server to another', [
    ['Corvane', median(relayed.slice(1))],
    ['rclone', median(rclone.slice(1))],
  ]);
  printLoad([await bigLoad()]);
} finally {
  // The client isn't declared with `using`, so it is closed by hand, also when a round has thrown.
  client.destroy();
}

/** Saves an account for each server, under the server's name. */
async function saveAccounts(page: Page, servers: Record<string, ServerAddress>): Promise<void> {
  const accounts = Object.entries(servers).map(([id, { endpoint, region, credentials }]) => ({
    ...{
      id,
      label: id,
      authMethod: 'accessKey' as const,
      endpointUrl: endpoint,
      region,
      forcePathStyle: true,
    },
    accessKeyId: credentials.accessKeyId,
    secretAccessKey: credentials.secretAccessKey,
  }));
  // The function runs in the window, where `api` is, and sees nothing of this module. The accounts
  // must be handed over as an argument.
  const reply = await page.evaluate((list) => api.secureStoreSaveAccounts(list), accounts);
  if (!reply.success) throw new Error(reply.error);
}

type Place = [accountId: string, prefix: string];

/** Copies a folder from the bucket "here" to the bucket "there", and answers how long that took. */
function copyInProgram(page: Page, source: Place, destination: Place, objects: number): Promise<number> {
  // The buckets are fixed here, so a place needs only an account and a prefix.
  const request: CrossProfileTransferRequest = {
    operation: 'copy',
    strategy: 'auto',
    source: { accountId: source[0], bucket: 'here', prefix: source[1] },
    destination: { accountId: destination[0], bucket: 'there', prefix: destination[1] },
    options: { concurrency },
  };
  // Start and end are both read from the page's clock, so the way between this script and the page
  // isn't part of the time.
  return page.evaluate(
    async ({ request, objects }) => {
      const start = performance.now();
      const started = await api.crossProfileTransferStart(request);
      if (!started.success) throw new Error(started.error);
      for (;;) {
        const reply = await api.crossProfileTransferList();
        const job = reply.success ? reply.jobs.find(({ id }) => id === started.job.id) : undefined;
        // A job counts only with the expected number of objects. If it completes with 1999 of
        // 2000, it gets past this line, and the next check throws because "completed" isn't among
        // the states that may go on.
        if (job?.status === 'completed' && job.copiedObjects === objects) return performance.now() - start;
        if (!job || !['queued', 'preflighting', 'running'].includes(job.status))
          throw new Error(JSON.stringify(reply));
        // The end is noticed only at the next look, so a time can be too long by about this pause
        // and one request.
        await new Promise((resolve) => setTimeout(resolve, 20));
      }
    },
    { request, objects },
  );
}

/**
 * Sends five requests for an object, in three steps that wait for each other. At 30 ms a step that
 * is at least 90 ms an object, or about 30 s for 2000 objects in six lanes.
 */
async function copyWithSdk(folder: string): Promise<number> {
  const start = performance.now();
  const list = { Bucket: 'here', Prefix: 'small/' };
  // The next page of the listing is asked for only when the objects of this one are copied. A page
  // without objects has no `Contents`, hence the empty list.
  for await (const { Contents = [] } of paginateListObjectsV2({ client }, list)) {
    await inLanes(concurrency, Contents, async ({ Key }) => {
      const source = { Bucket: 'here', Key };
      // The whole key is kept behind the folder: `small/7.txt` becomes `sdk-0/small/7.txt`.
      const copy = { Bucket: 'there', Key: `${folder}${Key}` };
      // Nothing is at the destination yet, so the second request is expected to fail, and its
      // `catch` keeps that from ending the copy. A failure at the source still does.
      await Promise.all([
        client.send(new HeadObjectCommand(source)),
        client.send(new HeadObjectCommand(copy)).catch(() => {}),
      ]);
      // S3 wants the bucket and the key in one URL-encoded string. Keys such as `small/7.txt` are
      // the same when encoded, but others might not be.
      await client.send(new CopyObjectCommand({ ...copy, CopySource: `here/${Key}` }));
      await Promise.all([
        client.send(new HeadObjectCommand(copy)),
        client.send(new GetObjectTaggingCommand(source)),
      ]);
    });
  }
  return performance.now() - start;
}
