/*
 * Stores objects whose keys are easily taken for one another, then opens and deletes them one by
 * one through the app. The text in the preview proves which object was opened, and a listing from
 * the server proves which was deleted.
 */
import { ListObjectsV2Command, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { startBenchServer } from '../bench/s3Server.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';

it('tells odd names apart: the object that is opened and deleted is the one that was meant', async () => {
  // Many differ from a neighbour only by a blank, a slash or an encoding. The last is 4 × 256 =
  // 1,024 bytes long, the most that S3 allows for a key.
  const odd = [
    ' blanks at the ends ',
    'blanks at the ends',
    'a//b',
    'a/b',
    '/leading',
    'leading',
    'one+two',
    'one two',
    'one%2Btwo',
    `"it's" <b>&amp;`,
    'Sommer 🌻',
    'long'.repeat(256),
  ];
  await using server = await startBenchServer({ buckets: { photos: {} } });
  const client = server.client();
  for (const [index, Key] of odd.entries()) {
    const text = { Body: `Text ${index}.`, ContentType: 'text/plain' };
    await client.send(new PutObjectCommand({ Bucket: 'photos', Key, ...text }));
  }
  await using app = await launchApp();
  const { page } = app;
  await signInToServer(page, server);
  await page.reload();
  await page.getByRole('button', { name: 'Skip for now' }).click();
  // Compares the raw attribute, because Playwright evens out whitespace in role names and would
  // take the first two keys for the same. The JSON form supplies the quotes and escapes for the
  // selector.
  const row = (name: string) =>
    page.getByRole('row').and(page.locator(`[aria-label=${JSON.stringify(name)}]`));

  for (const [index, key] of odd.entries()) {
    await page.getByRole('button', { name: 'Select bucket: photos' }).click();
    // 'a//b' splits into the folders 'a//' and the name 'b', and the folders are then opened as
    // 'a/' and '/'.
    const [, folders = '', name = ''] = /^(.*\/)?(.*)$/.exec(key)!;
    for (const folder of folders.match(/[^/]*\//g) ?? []) await row(`Open folder ${folder}`).click();
    await row(`Open object ${name}`).click();
    await page.getByText(`Text ${index}.`, { exact: true }).waitFor();
    await page.keyboard.press('Escape');

    await row(`Open object ${name}`).hover();
    await page.locator(`[aria-label=${JSON.stringify(`Delete ${name}`)}]`).click();
    await page.getByRole('button', { name: 'Delete', exact: true }).click();
    // The dialog hides the row from here until the object is gone.
    const left = async () =>
      (await client.send(new ListObjectsV2Command({ Bucket: 'photos' }))).Contents?.map(({ Key }) => Key) ??
      [];
    // Keys go in the order of `odd`, so exactly those after the current one must remain. Both
    // sides are sorted, as the server lists in an order of its own.
    await expect.poll(async () => (await left()).toSorted()).toEqual(odd.slice(index + 1).toSorted());
    await row(`Open object ${name}`).waitFor({ state: 'detached' });
    // As people do, since the message stands over the buttons of the first rows for a while.
    const deleted = page.getByRole('status').filter({ hasText: 'Deleted' }).last();
    await deleted.getByRole('button', { name: 'Close' }).click();
  }
});
