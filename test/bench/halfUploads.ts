/*
 * Compares the longest frame while a list of 200 unfinished multipart uploads scrolls with that of
 * a list of 20,000. The SDK's client first starts the uploads in two buckets and never completes
 * them, which keeps them unfinished. The program then shows the list of each bucket in turn and
 * scrolls it three times, and the median of the longest frames stands for that bucket.
 */
import { CreateMultipartUploadCommand } from '@aws-sdk/client-s3';
import { inLanes } from '../../packages/main/async/inLanes.ts';
import { launchApp } from '../support/launchApp.ts';
import { openBucket, signInToServer } from '../support/signInToServer.ts';
import { createSdkClient } from './createSdkClient.ts';
import { formatTime, median } from './figures.ts';
import { scrollToAndFro } from './scrolling.ts';
import { startServerThread } from './serverThread.ts';

const counts = { few: 200, many: 20_000 };
/** In pixels. */
const distance = 40_000;
const rounds = 3;

console.log(`
Corvane lists ${counts.few} and then ${counts.many.toLocaleString('en')} unfinished uploads on a small S3 server, and scrolls through them as fast as a wheel
can (the longest frame, median of ${rounds} times). Other programs that run meanwhile spoil the figures.
`);
await using server = await startServerThread({ buckets: { few: {}, many: {} } });
const client = createSdkClient(server);
try {
  // The keys of `counts` are the names of the buckets too, so they must match those given to the
  // server.
  for (const [Bucket, length] of Object.entries(counts))
    await inLanes(16, Array(length).keys(), (index) =>
      client.send(new CreateMultipartUploadCommand({ Bucket, Key: `films/${index}.mov` })),
    );
  await using app = await launchApp();
  const { page } = app;
  await signInToServer(page, server);
  await openBucket(page, 'few');
  const longest: number[] = [];
  for (const bucket of Object.keys(counts)) {
    // New users do not have it in the bucket's menu yet.
    await page.evaluate((name) => {
      const detail = { action: 'multipart-uploads', bucket: name };
      dispatchEvent(new CustomEvent('mirelo:sidebar-action', { detail }));
    }, bucket);
    const list = page.getByRole('region', { name: 'Incomplete multipart uploads' });
    // The long timeout leaves five minutes for the list to appear.
    await list.waitFor({ timeout: 300_000 });
    const frames: number[] = [];
    for (let round = 0; round < rounds; round++)
      frames.push(Math.max(...(await scrollToAndFro(page, list, distance))));
    longest.push(median(frames));
    await page.keyboard.press('Escape');
    // Both lists have the same role and name. Unless the old one is gone, the next wait could end
    // at once and the wrong list would be scrolled.
    await list.waitFor({ state: 'detached' });
  }
  const [few = 0, many = 0] = longest;
  console.log(
    `  The longest frame: ${formatTime(few)} with few, ${formatTime(many)} with many, ${(many / few).toFixed(2)} times`,
  );
} finally {
  client.destroy();
}
