/*
 * Times how long it takes to empty a bucket, in the program and with the bare SDK. A bucket can be
 * emptied only once, so all are filled beforehand, one for each side and round. A smaller pair
 * goes first to warm both up: its times are dropped, but the program's load is kept, to show
 * beside that of the large buckets. Both sides check their result, so an unfinished job can't pass
 * for a fast one.
 */
import {
  DeleteObjectsCommand,
  ListMultipartUploadsCommand,
  ListObjectsV2Command,
  ListObjectVersionsCommand,
} from '@aws-sdk/client-s3';
import { inThousands } from '../../packages/main/text/inThousands.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { createSdkClient } from './createSdkClient.ts';
import { median, printLoad, printTimes } from './figures.ts';
import { watchLoad } from './programLoad.ts';
import { startServerThread } from './serverThread.ts';

const count = 100_000;
const fewer = 10_000;
const delay = 30;
const rounds = 3;

// Measures the program beside the bare SDK, which sends the same requests one after another.
console.log(`
Corvane and the AWS SDK's bare client take turns at emptying buckets of ${inThousands(count)} objects on a small S3 server, ${delay} ms
away as a near Region is (the median of ${rounds} times). Other programs that run meanwhile spoil the figures.
`);
const filled = (length: number) =>
  Object.fromEntries(Array.from({ length }, (_, index) => [`folder/${index}.txt`, 'text']));
/**
 * Each round gives two pairs of name and objects. `flat` takes away the level of the rounds, which
 * leaves the plain list of pairs that `fromEntries` needs.
 */
const buckets = Object.fromEntries(
  Array.from({ length: rounds }, (_, round) => [
    [`program-${round}`, filled(count)],
    [`sdk-${round}`, filled(count)],
  ]).flat(),
);
await using server = await startServerThread({
  delay,
  buckets: { ...buckets, 'program-first': filled(fewer), 'sdk-first': filled(fewer) },
});
const client = createSdkClient(server);
try {
  await using app = await launchApp();
  await signInToServer(app.page, server);
  const inProgram = (bucketName: string, objects: number) =>
    app.page.evaluate(
      async ({ bucketName, objects }) => {
        const start = performance.now();
        const reply = await api.emptyBucket({ bucketName, abortMultipartUploads: true });
        if (!reply.success || reply.deleted !== objects) throw new Error(JSON.stringify(reply));
        return performance.now() - start;
      },
      { bucketName, objects },
    );
  const withSdk = async (Bucket: string) => {
    const start = performance.now();
    let KeyMarker: string | undefined;
    do {
      const page = await client.send(new ListObjectVersionsCommand({ Bucket, KeyMarker }));
      // Naming the version removes it for good, where a key alone would leave a delete marker in a
      // versioned bucket. S3 lists at most 1000 versions a page and deletes as many in one
      // request, so a page always fits, and 100,000 objects take at least 100 such pairs of
      // requests.
      const Objects = page.Versions!.map(({ Key, VersionId }) => ({ Key, VersionId }));
      await client.send(new DeleteObjectsCommand({ Bucket, Delete: { Objects, Quiet: true } }));
      // The key alone is enough to go on from, since each key here has a single version.
      KeyMarker = page.NextKeyMarker;
    } while (KeyMarker);
    const { KeyCount } = await client.send(new ListObjectsV2Command({ Bucket }));
    await client.send(new ListMultipartUploadsCommand({ Bucket }));
    if (KeyCount) throw new Error(`The SDK has left objects in ${Bucket}.`);
    return performance.now() - start;
  };

  // Both are slower at first.
  const loadOfFewer = await watchLoad(app);
  await inProgram('program-first', fewer);
  // The load of the small bucket must stay at index 0, because the slices below tell the two sizes
  // apart by position.
  const loads = [await loadOfFewer()];
  await withSdk('sdk-first');
  const program: number[] = [];
  const sdk: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    const load = await watchLoad(app);
    program.push(await inProgram(`program-${round}`, count));
    // The watch ends before the SDK's turn, so the load is the program's alone.
    loads.push(await load());
    sdk.push(await withSdk(`sdk-${round}`));
  }
  printTimes('Emptying a bucket', median(program), median(sdk));
  printLoad(loads.slice(1));
  console.log(`  Emptying one with ${inThousands(fewer)} objects`);
  printLoad(loads.slice(0, 1));
} finally {
  client.destroy();
}
