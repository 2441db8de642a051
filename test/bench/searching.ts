/*
 * Times a search through a whole bucket in the app against a plain listing of the same keys with
 * the AWS SDK. This is done once with a server that answers at once and once with a delayed one,
 * each with a server thread, an app and a client of its own. A few uncounted rounds come first,
 * then the two take turns, so that a slow moment of the machine touches both. The medians are
 * printed side by side.
 */
import { inThousands } from '../../packages/main/text/inThousands.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { createSdkClient } from './createSdkClient.ts';
import { median, printLoad, printTimes } from './figures.ts';
import { atStartOf, listWithSdk } from './paging.ts';
import { watchLoad } from './programLoad.ts';
import { startServerThread } from './serverThread.ts';

const keys = 200_000;
const bucketName = 'bench';
const folder = 'many/';
/** In the last key, so that the whole bucket has to be looked through. */
const pattern = 'FILE-0199999';

// Measures the program beside the bare SDK, which reads the same pages one after another and looks for nothing in them.
console.log(`
Corvane searches a bucket of ${inThousands(keys)} keys on a small S3 server, and the AWS SDK's bare client takes turns at listing
it (the median of several times). Other programs that run meanwhile spoil the figures.
`);
for (const delay of [0, 30]) {
  // Fewer rounds with a delay, because the SDK waits for it again with each page that it reads.
  const rounds = delay ? 3 : 15;
  console.log(delay ? `\nA server ${delay} ms away, as a near Region is` : 'A server that answers at once');
  // A number in place of contents asks for that many keys under the folder.
  await using server = await startServerThread({ delay, buckets: { [bucketName]: { [folder]: keys } } });
  const client = createSdkClient(server);
  try {
    await using app = await launchApp();
    await signInToServer(app.page, server);
    const search = () =>
      app.page.evaluate(
        async ({ bucketName, pattern }) => {
          const start = performance.now();
          const reply = await api.tier4SearchAcrossBuckets({ pattern, bucketNames: [bucketName] });
          // Exactly one key holds the pattern, so any other count means that the search did not do
          // the whole work and its time must not count. The error is thrown in the window and
          // rejects `evaluate` here, which ends the run.
          if (!reply.success || reply.results.length !== 1) throw new Error(JSON.stringify(reply));
          return performance.now() - start;
        },
        { bucketName, pattern },
      );
    const list = async () => {
      const listed = await listWithSdk(client, atStartOf(bucketName, folder), Number.POSITIVE_INFINITY);
      if (listed.keys !== keys) throw new Error(`The SDK has listed ${listed.keys} keys.`);
      return listed.time;
    };
    // Both are slower until their code has been compiled.
    for (let round = 0; round < 4; round += 1) {
      await search();
      await list();
    }
    const program: number[] = [];
    const sdk: number[] = [];
    const loadOfSearches = await watchLoad(app);
    for (let round = 0; round < rounds; round += 1) {
      program.push(await search());
      sdk.push(await list());
    }
    printTimes('Searching a bucket', median(program), median(sdk));
    printLoad([await loadOfSearches()]);
  } finally {
    // The app is closed by then, as it belongs to the `try` block; the server stops after this, at
    // the end of the loop's body.
    client.destroy();
  }
}
console.log('    at most 1.30 times the time of the SDK is the goal');
