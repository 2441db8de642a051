/*
 * Compares the time from a click on an object to the frame that shows its metadata with a bare
 * HEAD request for the same object. Each request by the SDK also supplies the ETag, which tells
 * when the right metadata is on the screen. The objects in five folders are opened after a pause,
 * and twelve in the bucket itself follow one after another. Both groups are set against the same
 * SDK times.
 */
import { HeadObjectCommand, S3Client } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { launchApp } from '../support/launchApp.ts';
import { openBucket, signInToServer } from '../support/signInToServer.ts';
import { median, printTimes } from './figures.ts';
import { startServerThread } from './serverThread.ts';

const bucketName = 'bench';
const delay = 100;
const folders = ['a/', 'b/', 'c/', 'd/', 'e/'];
const keys = Array.from({ length: 12 }, (_, index) => `file-${index}.txt`);
const allKeys = [...folders.map((folder) => `${folder}first.txt`), ...keys];

// Measures the program beside the bare SDK, which asks for the same object with a connection that is open already.
console.log(`
Corvane's Inspector and the AWS SDK's bare client take turns at reading the metadata of an object, on a small S3 server
${delay} ms away. The Inspector is timed from the click to the frame that shows it (the median of ${keys.length}).
`);
await using server = await startServerThread({
  delay,
  buckets: { [bucketName]: Object.fromEntries(allKeys.map((key) => [key, `Text ${key}`])) },
});
const client = new S3Client({ ...server, forcePathStyle: true });
try {
  await using app = await launchApp();
  await signInToServer(app.page, server);
  await openBucket(app.page, bucketName);
  // The list has to be there first, or its loading would overlap with what follows.
  await app.page.getByRole('row', { name: `Open object ${keys[0]}` }).waitFor();
  await app.page.keyboard.press('Control+\\');
  const head = async (Key: string) => {
    const start = performance.now();
    const { ETag } = await client.send(new HeadObjectCommand({ Bucket: bucketName, Key }));
    // The header has the ETag in quotes, but the page is searched for it without them.
    return { time: performance.now() - start, eTag: ETag!.replaceAll('"', '') };
  };
  const first: number[] = [];
  for (const folder of folders) {
    // By then, the server has closed the connections that nobody uses.
    await app.page.waitForTimeout(6000);
    await app.page.getByRole('row', { name: `Open folder ${folder}` }).click();
    // Only the ETag is used here. The time is dropped, since the pause may have cost the SDK its
    // connection too.
    const { eTag } = await head(`${folder}first.txt`);
    first.push(await inspect(app.page, 'first.txt', eTag));
    await app.page.getByRole('button', { name: /^Up to/ }).click();
  }

  const program: number[] = [];
  const sdk: number[] = [];
  // Not timed: it lets the SDK open its connection, so that the first of the twelve is not slower
  // than the others.
  await head(keys[0]!);
  for (const key of keys) {
    const { time, eTag } = await head(key);
    sdk.push(time);
    program.push(await inspect(app.page, key, eTag));
  }
  printTimes('From the click to the metadata', median(program), median(sdk));
  printTimes('The same when only the list was read before', median(first), median(sdk));
} finally {
  client.destroy();
}

/** Clicks an object and answers how many milliseconds later the first frame with its ETag was painted. */
async function inspect(page: Page, key: string, eTag: string): Promise<number> {
  return await page
    .getByRole('row', { name: `Open object ${key}` })
    .evaluate(async (row: HTMLElement, eTag) => {
      const { promise: painted, resolve } = Promise.withResolvers<number>();
      const start = performance.now();
      // Attributes are watched too, since the ETag may arrive as a new title on an element that is
      // there already.
      const changes = new MutationObserver(() => {
        if (!document.querySelector(`[title="${eTag}"]`)) return;
        changes.disconnect();
        // A frame callback runs before its frame is painted. The timeout set in it runs
        // afterwards, so the time includes the painting.
        requestAnimationFrame(() => setTimeout(() => resolve(performance.now())));
      });
      changes.observe(document, { subtree: true, childList: true, attributes: true });
      row.click();
      return (await painted) - start;
    }, eTag);
}
