/*
 * Compares the program's change of storage class for a whole bucket with the same work done by
 * hand through the SDK. Both work on the same objects of one delayed server, in turns, so neither
 * has it to itself for long stretches. The program is driven through its window's `api` and timed
 * there, and the bare client is timed here. The first time of each is dropped before the medians
 * are taken.
 */
import {
  CopyObjectCommand,
  GetObjectAclCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
} from '@aws-sdk/client-s3';
import { inLanes } from '../../packages/main/async/inLanes.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { createSdkClient } from './createSdkClient.ts';
import { median, printTimes } from './figures.ts';
import { startServerThread } from './serverThread.ts';

const bucketName = 'photos';
const keys = Array.from({ length: 1000 }, (_, index) => `${index}.txt`);
const delay = 30;
const lanes = 10;
const rounds = 3;

// The bare SDK sends the same requests for each object as the program.
console.log(`
Corvane and the AWS SDK's bare client take turns at moving ${keys.length} small objects to another storage class on a small S3 server,
${delay} ms away as a near Region is, ${lanes} at a time (the median of ${rounds} times). Other programs that run meanwhile spoil the figures.
`);
await using server = await startServerThread({
  delay,
  buckets: { [bucketName]: Object.fromEntries(keys.map((key) => [key, 'text'])) },
});
const client = createSdkClient(server);
try {
  await using app = await launchApp();
  await signInToServer(app.page, server);
  const inProgram = () =>
    app.page.evaluate(async (name) => {
      const start = performance.now();
      const reply = await api.updateBucketStorageClass(name, 'STANDARD_IA');
      // The function runs in the page, where `keys` is out of reach, so the 1000 has to be changed
      // along with its length.
      if (!('updatedCount' in reply) || reply.updatedCount !== 1000) throw new Error(JSON.stringify(reply));
      return performance.now() - start;
    }, bucketName);
  const program: number[] = [];
  const sdk: number[] = [];
  // Both are slower at first.
  for (let round = 0; round <= rounds; round++) {
    program.push(await inProgram());
    sdk.push(await changeWithSdk());
  }
  printTimes(`Changing the class of ${keys.length} objects`, median(program.slice(1)), median(sdk.slice(1)));
} finally {
  client.destroy();
}

async function changeWithSdk(): Promise<number> {
  const start = performance.now();
  // One answer holds at most 1,000 keys, just as many as there are. With more, the rest would be
  // left out, as this asks for one page only.
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket: bucketName }));
  await inLanes(lanes, Contents, async ({ Key }) => {
    const object = { Bucket: bucketName, Key };
    await client.send(new GetObjectTaggingCommand(object));
    await client.send(new HeadObjectCommand(object));
    // A server without ACLs refuses this; the answer still costs its time, but must not end the
    // lane.
    await client.send(new GetObjectAclCommand(object)).catch(() => {});
    await client.send(new GetObjectTaggingCommand(object));
    await client.send(new HeadObjectCommand(object));
    // Goes without URL encoding because these keys consist of digits and `.txt`.
    const CopySource = `${bucketName}/${Key}`;
    await client.send(new CopyObjectCommand({ ...object, CopySource, StorageClass: 'STANDARD_IA' }));
  });
  return performance.now() - start;
}
