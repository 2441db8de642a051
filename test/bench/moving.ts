/*
 * Times the moving of folders by the app against the same work done with the bare SDK, then lets
 * the app alone move larger folders on a server without delay. Both sides take turns on the same
 * delayed server, each with a fresh folder per round, because a move empties its source. The app's
 * side plans, starts and polls a job from within the window; the other lists the folder and
 * copies, checks and deletes in lanes. A first, short round warms both up and is left out of the
 * medians.
 */
import {
  CopyObjectCommand,
  DeleteObjectCommand,
  GetObjectAclCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { inLanes } from '../../packages/main/async/inLanes.ts';
import { inThousands } from '../../packages/main/text/inThousands.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { createSdkClient } from './createSdkClient.ts';
import { formatTime, median, printLoad, printTimes } from './figures.ts';
import { watchLoad } from './programLoad.ts';
import { startServerThread } from './serverThread.ts';

const count = 600;
const delay = 30;
/** Both are slower at first. */
const rounds = [60, count, count, count];
const nearCounts = [2000, 20_000];
const bucketName = 'photos';

// The bare SDK sends the same requests for each object as the program, and as many of them at once.
console.log(`
Corvane and the AWS SDK's bare client take turns at moving folders of ${count} small objects, six at a time, on a small S3 server,
${delay} ms away as a near Region is (the median of ${rounds.length - 1} times). Then Corvane moves larger folders on a server beside it.
Other programs that run meanwhile spoil the figures.
`);
const keysIn = (folder: string, length: number) =>
  Array.from({ length }, (_, index) => `${folder}/${index}.txt`);
/**
 * Gives every key the same small text, so that the requests weigh more than the data.
 */
const bucketsWith = (keys: string[]) => ({
  [bucketName]: Object.fromEntries(keys.map((key) => [key, 'text'])),
});
await using server = await startServerThread({
  delay,
  buckets: bucketsWith(
    rounds.flatMap((length, round) =>
      ['program', 'sdk'].flatMap((name) => keysIn(`${name}-${round}`, length)),
    ),
  ),
});
await using nearServer = await startServerThread({
  buckets: bucketsWith(nearCounts.flatMap((length) => keysIn(`${length}`, length))),
});
const client = createSdkClient(server);
try {
  await using app = await launchApp();
  await signInToServer(app.page, server);
  const program: number[] = [];
  const sdk: number[] = [];
  const loadSoFar = await watchLoad(app);
  for (const round of rounds.keys()) {
    program.push((await moveInProgram(app.page, `program-${round}/`)).time);
    sdk.push(await moveWithSdk(`sdk-${round}/`));
  }
  // Drops the round of 60, which leaves three times of 600 objects for each side.
  printTimes(`Moving a folder of ${count} objects`, median(program.slice(1)), median(sdk.slice(1)));
  printLoad([await loadSoFar()]);

  // From here on the app works with the second server, so the timed rounds above must be finished.
  await signInToServer(app.page, nearServer);
  for (const length of nearCounts) {
    const load = await watchLoad(app);
    const { time, answers } = await moveInProgram(app.page, `${length}/`);
    printTimes(`Moving a folder of ${inThousands(length)} objects on a server beside it`, time);
    // The slowest answer shows how long the window was kept waiting at worst, which a median would
    // hide.
    console.log(
      `    ${'its slowest answer to the window'.padEnd(56)}${formatTime(Math.max(...answers)).padStart(9)}`,
    );
    printLoad([await load()]);
  }
} finally {
  client.destroy();
}

/** Answers how long it took, and how long the window waited for other answers meanwhile. */
function moveInProgram(page: Page, sourcePrefix: string): Promise<{ time: number; answers: number[] }> {
  // The function runs in the window and sees none of this module's names, hence the folder as an
  // argument.
  return page.evaluate(
    async (folder) => {
      const planned = await api.prefixMovePlan(folder);
      if (!planned.success) throw new Error(planned.error);
      const { id: planId, objectCount } = planned.plan;
      // The clock starts when the plan is ready, so planning is not part of the time.
      const start = performance.now();
      const started = await api.prefixMoveStart({ planId, confirm: true });
      if (!started.success) throw new Error(started.error);
      const answers: number[] = [];
      for (;;) {
        const asked = performance.now();
        const reply = await api.prefixMoveList();
        answers.push(performance.now() - asked);
        const job = reply.success ? reply.jobs.find(({ id }) => id === started.job.id) : undefined;
        // Completed alone is not enough: with 599 of 600 sources deleted the check below throws,
        // and a partial move yields no time.
        if (job?.status === 'completed' && job.counters.deleted === objectCount)
          return { time: performance.now() - start, answers };
        if (job?.status !== 'running') throw new Error(JSON.stringify(reply));
        // The pause makes the result up to about 20 ms too long, which is little against a move of
        // seconds.
        await new Promise((resolve) => setTimeout(resolve, 20));
      }
    },
    { bucketName, sourcePrefix, destinationPrefix: `moved-${sourcePrefix}` },
  );
}

async function moveWithSdk(folder: string): Promise<number> {
  const start = performance.now();
  // One answer holds at most 1,000 keys and no further page is asked for, so the folders of this
  // comparison must stay below that.
  const { Contents = [] } = await client.send(
    new ListObjectsV2Command({ Bucket: bucketName, Prefix: folder }),
  );
  // Each object takes seven requests in five steps that wait for each other. At 30 ms a step that
  // is at least 150 ms, and with 100 objects per lane about 15 seconds for 600.
  await inLanes(6, Contents, async ({ Key }) => {
    const source = { Bucket: bucketName, Key };
    const copy = { Bucket: bucketName, Key: `moved-${Key}` };
    // The target does not exist yet, so a failed HEAD is expected there. Any failure of these two
    // requests is passed over; one in the other requests ends the run.
    const isMissing = () => {};
    await client.send(new HeadObjectCommand(source));
    await Promise.all([
      client.send(new HeadObjectCommand(copy)).catch(isMissing),
      client.send(new GetObjectAclCommand(source)).catch(isMissing),
    ]);
    // S3 expects this header URL-encoded; the keys made above consist of characters that need no
    // encoding.
    const CopySource = `${bucketName}/${Key}`;
    const { CopyObjectResult } = await client.send(new CopyObjectCommand({ ...copy, CopySource }));
    await Promise.all([source, copy].map((object) => client.send(new HeadObjectCommand(object))));
    // Deletes the source only while its ETag equals that of the copy, so an object changed in
    // between would stay.
    await client.send(new DeleteObjectCommand({ ...source, IfMatch: CopyObjectResult!.ETag }));
  });
  return performance.now() - start;
}
