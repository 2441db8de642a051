import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import {
  DeleteObjectsCommand,
  ListMultipartUploadsCommand,
  ListObjectsV2Command,
  ListObjectVersionsCommand,
} from '@aws-sdk/client-s3';
import { createCompatibleS3Client } from '../../packages/main/connections/compatible/client.ts';
import type { ServerAddress } from '../aws/environment.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { median, printLoad, printTimes } from './figures.ts';
import { watchLoad } from './programLoad.ts';

const count = 100_000;
const smallCount = 10_000;
const delay = 30;
const rounds = 3;

// Measures the program beside the bare SDK, which sends the same requests.
console.log(`
Corvane and the AWS SDK's bare client take turns at emptying buckets of ${count.toLocaleString('en')} objects on a small S3 server, ${delay} ms away as a
near Region is (the median of ${rounds} times). Other programs that run meanwhile spoil the figures.
`);
const filled = (length: number) =>
  Object.fromEntries(Array.from({ length }, (_, index) => [`folder/${index}.txt`, 'text']));
const names = Array.from({ length: rounds }, (_, round) => [`program-${round}`, `sdk-${round}`]).flat();
const thread = new Worker(new URL('serverWorker.ts', import.meta.url), {
  workerData: {
    delay,
    buckets: {
      small: filled(smallCount),
      ...Object.fromEntries(names.map((name) => [name, filled(count)])),
    },
  },
});
const [server] = (await once(thread, 'message')) as [ServerAddress];
const client = createCompatibleS3Client({
  ...server,
  endpoint: { endpoint: server.endpoint, forcePathStyle: true },
});
try {
  await using app = await launchApp();
  await signInToServer(app.page, server);
  const inProgram = (bucketName: string, expected: number) =>
    app.page.evaluate(
      async ({ bucketName, expected }) => {
        const start = performance.now();
        const reply = await api.emptyBucket({ bucketName, abortMultipartUploads: true });
        if (!reply.success || reply.deleted !== expected) throw new Error(JSON.stringify(reply));
        return performance.now() - start;
      },
      { bucketName, expected },
    );
  const withSdk = async (Bucket: string) => {
    const start = performance.now();
    let deleted = 0;
    for (let KeyMarker: string | undefined, isTruncated = true; isTruncated; ) {
      const page = await client.send(new ListObjectVersionsCommand({ Bucket, KeyMarker }));
      const Objects = (page.Versions ?? []).map(({ Key, VersionId }) => ({ Key, VersionId }));
      await client.send(new DeleteObjectsCommand({ Bucket, Delete: { Objects, Quiet: true } }));
      deleted += Objects.length;
      KeyMarker = page.NextKeyMarker;
      isTruncated = !!page.IsTruncated;
    }
    await client.send(new ListObjectsV2Command({ Bucket }));
    await client.send(new ListMultipartUploadsCommand({ Bucket }));
    if (deleted !== count) throw new Error(`Only ${deleted} objects were deleted.`);
    return performance.now() - start;
  };

  const smallLoad = await watchLoad(app);
  await inProgram('small', smallCount);
  const small = await smallLoad();
  const program: number[] = [];
  const sdk: number[] = [];
  const loads = [];
  for (let round = 0; round < rounds; round += 1) {
    const load = await watchLoad(app);
    program.push(await inProgram(`program-${round}`, count));
    loads.push(await load());
    sdk.push(await withSdk(`sdk-${round}`));
  }
  printTimes(`Emptying a bucket`, median(program), median(sdk));
  printLoad(loads);
  console.log(`  The same with ${smallCount.toLocaleString('en')} objects`);
  printLoad([small]);
} finally {
  client.destroy();
  await thread.terminate();
}
