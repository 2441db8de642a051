/*
 * Times the tagging of 2,000 objects through the program's bulk calls and through a plain SDK
 * client, both against the same delayed S3 server. For each kind of work the two alternate round
 * by round, the program first, and both write the tag "round" with a value that names who wrote it
 * and when. Replies are checked before a time counts, and the medians are printed side by side.
 */
import { GetObjectTaggingCommand, PutObjectTaggingCommand } from '@aws-sdk/client-s3';
import { inLanes } from '../../packages/main/async/inLanes.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { createSdkClient } from './createSdkClient.ts';
import { median, printTimes } from './figures.ts';
import { startServerThread } from './serverThread.ts';

const bucketName = 'bench';
const keys = Array.from({ length: 2000 }, (_, index) => `${index}.txt`);
const delay = 30;
/**
 * Given to the SDK side alone. The comparison is even as long as the program sends as many
 * requests at once.
 */
const lanes = 8;
const rounds = 3;
type Kind = 'set' | 'merge';

// Measures the program beside the bare SDK, which does the same with as many requests at once.
console.log(`
Corvane and the AWS SDK's bare client take turns at tagging ${keys.length.toLocaleString('en')} objects on a small S3 server, ${delay} ms away as a near
Region is, ${lanes} at a time (the median of ${rounds} times). Other programs that run meanwhile spoil the figures.
`);
await using server = await startServerThread({
  delay,
  buckets: { [bucketName]: Object.fromEntries(keys.map((key) => [key, 'text'])) },
});
const client = createSdkClient(server);
try {
  await using app = await launchApp();
  await signInToServer(app.page, server);
  const inProgram = (kind: Kind, value: string) =>
    app.page.evaluate(
      async ({ kind, tags, ...objects }) => {
        // The clock runs inside the page, so handing over the 2,000 keys is not counted.
        const start = performance.now();
        const reply = await (kind === 'set'
          ? api.bulkTagging.set({ ...objects, tags })
          : api.bulkTagging.merge({ ...objects, addTags: tags }));
        if (!reply.success) throw new Error(JSON.stringify(reply));
        return performance.now() - start;
      },
      { kind, tags: [{ key: 'round', value }], bucketName, keys },
    );
  // At 30 ms and 8 lanes, 'set' waits at least 2000 / 8 * 30 ms = 7.5 s. 'merge' needs two
  // requests for an object, so 15 s.
  const withSdk = async (kind: Kind, Value: string) => {
    const start = performance.now();
    await inLanes(lanes, keys, async (Key) => {
      const object = { Bucket: bucketName, Key };
      const { TagSet = [] } = kind === 'merge' ? await client.send(new GetObjectTaggingCommand(object)) : {};
      // Putting tags replaces the whole set, so the others are sent back, and an old "round" must
      // go since a key may occur once.
      const kept = TagSet.filter((tag) => tag.Key !== 'round');
      const Tagging = { TagSet: [...kept, { Key: 'round', Value }] };
      await client.send(new PutObjectTaggingCommand({ ...object, Tagging }));
    });
    return performance.now() - start;
  };
  for (const [kind, what] of [
    ['set', 'Giving each object the same tags'],
    ['merge', 'Adding a tag to those of each object'],
  ] as const) {
    const program: number[] = [];
    const sdk: number[] = [];
    for (let round = 0; round < rounds; round += 1) {
      program.push(await inProgram(kind, `program ${round}`));
      sdk.push(await withSdk(kind, `SDK ${round}`));
    }
    printTimes(what, median(program), median(sdk));
  }
} finally {
  client.destroy();
}
