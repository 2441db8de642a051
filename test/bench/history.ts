/*
 * Times how the program reads a long history of versions, beside the bare SDK, and then how it
 * plans a large restore. Both readers must arrive at the same number of entries, or the run ends
 * with an error. They warm up together and then take turns, so that a change in the machine's
 * speed affects both. While the plan is made, the page keeps sending another small request, which
 * shows how long the program leaves others waiting.
 */
import { ListObjectVersionsCommand, type ListObjectVersionsCommandOutput } from '@aws-sdk/client-s3';
import { inThousands } from '../../packages/main/text/inThousands.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { createSdkClient } from './createSdkClient.ts';
import { formatTime, median, printLoad, printTimes } from './figures.ts';
import { watchLoad } from './programLoad.ts';
import { startServerThread } from './serverThread.ts';

const rounds = 7;
const keys = 50_000;
const past = 'vdv';
/**
 * The current version counts as well: 50,000 keys with three past entries each make 200,000.
 */
const entries = keys * (past.length + 1);
const bucketName = 'history';
/** One less than ends a look through a history. */
const planned = 199_999;

// Measures the program beside the bare SDK, which reads the same pages one after another and does nothing with them.
console.log(`
Corvane and the AWS SDK's bare client take turns at reading a history of ${inThousands(entries)} versions and delete markers on a
small S3 server (the median of ${rounds} times). Then Corvane plans to restore a folder with ${inThousands(planned)} new objects.
Other programs that run meanwhile spoil the figures.
`);
await using server = await startServerThread({
  buckets: { [bucketName]: { 'many/': { keys, past }, 'new/': { keys: planned, past: '' } } },
});
const client = createSdkClient(server);
try {
  await using app = await launchApp();
  await signInToServer(app.page, server);
  const inProgram = () =>
    app.page.evaluate(
      async ({ bucketName, entries }) => {
        const start = performance.now();
        const timestamp = new Date().toISOString();
        const reply = await api.timeTravelListAtTimestamp({ bucketName, timestamp, prefix: 'many/' });
        // An incomplete read would look fast, so the number of scanned entries has to fit before
        // the time counts.
        if (!reply.success || reply.totalScanned !== entries) throw new Error(JSON.stringify(reply));
        return performance.now() - start;
      },
      { bucketName, entries },
    );
  const withSdk = async () => {
    const start = performance.now();
    let [KeyMarker, VersionIdMarker]: (string | undefined)[] = [];
    let count = 0;
    do {
      const page: ListObjectVersionsCommandOutput = await client.send(
        new ListObjectVersionsCommand({ Bucket: bucketName, Prefix: 'many/', KeyMarker, VersionIdMarker }),
      );
      count += page.Versions!.length + page.DeleteMarkers!.length;
      // The markers of this page are where the next request begins. The last page has none, which
      // ends the loop.
      ({ NextKeyMarker: KeyMarker, NextVersionIdMarker: VersionIdMarker } = page);
    } while (KeyMarker);
    if (count !== entries) throw new Error(`The SDK has read ${count} entries.`);
    return performance.now() - start;
  };

  // Both are slower until their code has been compiled.
  for (let round = 0; round < 4; round += 1) {
    await inProgram();
    await withSdk();
  }
  const program: number[] = [];
  const sdk: number[] = [];
  const loadOfScans = await watchLoad(app);
  for (let round = 0; round < rounds; round += 1) {
    program.push(await inProgram());
    sdk.push(await withSdk());
  }
  printTimes('Seeing a folder as it was', median(program), median(sdk));
  printLoad([await loadOfScans()]);
  console.log('    at most 1.30 times the time of the SDK is the goal');

  // A watch of its own keeps the load of the scans out of the figures for the plan.
  const loadOfPlan = await watchLoad(app);
  // The function runs in the page, where nothing of this module exists, so it gets all it needs
  // from here as arguments.
  const { time, answers } = await app.page.evaluate(planAndAsk, { bucketName, planned });
  printTimes('Planning to restore a folder', time);
  printLoad([await loadOfPlan()]);
  const longest = formatTime(Math.max(...answers)).padStart(9);
  console.log(`    ${'its longest answer to another request'.padEnd(56)}${longest}   of ${answers.length}`);
  console.log('    about 100 ms at most is the goal for frames and answers');
} finally {
  client.destroy();
}

/** Asks for a plan, and meanwhile again and again for something that the program knows. */
async function planAndAsk({ bucketName, planned }: { bucketName: string; planned: number }) {
  const start = performance.now();
  // One day back. The check below expects the plan to delete all 199,999 objects, as things that
  // did not exist then.
  const timestamp = new Date(Date.now() - 86_400_000).toISOString();
  const answers: number[] = [];
  let time: number | undefined;
  // Not awaited here, so the loop below can ask while the plan is being made. The assignment to
  // `time` is what ends that loop.
  const planning = api.timeTravelPlanRestore({ bucketName, prefix: 'new/', timestamp }).then((reply) => {
    if (!reply.success || reply.deleteCount !== planned) throw new Error(JSON.stringify(reply));
    time = performance.now() - start;
  });
  while (time === undefined) {
    const asked = performance.now();
    await api.multiDownloadListJobs();
    answers.push(performance.now() - asked);
    // Leaves 5 ms between two requests, but goes on at once when the plan is ready. If the plan
    // fails, its error is thrown here and the loop does not run forever.
    await Promise.race([planning, new Promise((resolve) => setTimeout(resolve, 5))]);
  }
  return { time, answers };
}
