/*
 * Edits the tags and metadata of a single object through the app and checks that nothing else
 * about it changes, nor any object with a similar key. `fill` puts the same keys into two servers
 * with different owners, and `look` reads everything back for comparison. The same edit is made
 * first at AWS and then at a compatible server. In between, the object is replaced while its
 * dialog is open, which the app has to notice before it saves.
 */
import {
  CreateBucketCommand,
  GetObjectAclCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';

const Bucket = 'photos';
const name = 'c+d%20 🌻.txt';
/**
 * The double slash makes a folder with an empty name inside 'a b/'.
 */
const key = `a b//${name}`;
/** Each becomes the key above where a name is not taken exactly as it is. */
const lookalikes = [
  `a b/${name}`,
  `a+b//${name}`,
  'a b//c d%20 🌻.txt',
  'a b//c+d  🌻.txt',
  'a b//c+d%20 .txt',
];

/**
 * Gives each object properties that are easily lost when it is written anew, such as its storage
 * class, encryption key, ACL and cache header. The body names key and owner, so a mix-up of
 * objects or servers shows in the content.
 */
async function fill(client: S3Client, owner: string): Promise<void> {
  await client.send(new CreateBucketCommand({ Bucket }));
  for (const Key of [key, ...lookalikes]) {
    await client.send(
      new PutObjectCommand({
        Bucket,
        Key,
        Body: `${Key} of ${owner}`,
        ContentType: 'text/x',
        CacheControl: 'no-cache',
        StorageClass: 'STANDARD_IA',
        ServerSideEncryption: 'aws:kms',
        SSEKMSKeyId: 'alias/photos',
        ACL: 'public-read',
        Tagging: `owner=${owner}&year=2026`,
        Metadata: { by: owner, for: 'Max' },
      }),
    );
  }
}

/** All that the objects of the bucket are, by their keys. */
async function look(client: S3Client) {
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket }));
  const objects = Contents.map(async ({ Key }) => {
    const object = { Bucket, Key };
    // `LastModified` and `$metadata` differ between reads or saves that are otherwise equal, so
    // they are taken out. The body is a stream and is compared as text.
    const [{ Body, $metadata, LastModified, ...found }, { TagSet }, { Grants }] = await Promise.all([
      client.send(new GetObjectCommand(object)),
      client.send(new GetObjectTaggingCommand(object)),
      client.send(new GetObjectAclCommand(object)),
    ]);
    return [Key!, { ...found, content: await Body!.transformToString(), TagSet, Grants }] as const;
  });
  return Object.fromEntries(await Promise.all(objects));
}

/**
 * Works on the row in the folder that is open, so the caller has to have gone there first.
 */
async function choose(page: Page, action: string): Promise<void> {
  await page.getByRole('row', { name: `Open object ${name}` }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: action }).click();
}

it('changes the tags and metadata of one object, and nothing else of it or of any other', async () => {
  await using aws = await startLocalAws();
  await using server = await startLocalAws();
  await Promise.all([fill(aws.client(), 'Ada'), fill(server.client(), 'Eve')]);
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  /** Waits until it has saved, as its button does. */
  const close = (title: string) =>
    page.getByRole('dialog', { name: title }).getByRole('button', { name: 'Close' }).first().click();

  /** Changes the object as a user does, and sees what has become of all of them. */
  const change = async (client: S3Client, review: () => Promise<void>) => {
    const before = await look(client);
    // Two steps down, the second into the folder with the empty name, whose row is called 'Open
    // folder /'.
    for (const folder of ['a b/', '/'])
      await page.getByRole('row', { name: `Open folder ${folder}`, exact: true }).click();
    await choose(page, 'Edit tags');
    // The tags stand in the order in which `fill` wrote them, so the second is `year`. In the same
    // way the second metadata field below is `for`.
    await page.getByLabel('Tag 2 value').fill('2027');
    await press('Save Tags');
    // Left to the caller, because at AWS the costs have to be approved after saving and at the
    // compatible server nothing is asked.
    await review();
    await close('Object Tags');
    await choose(page, 'Edit metadata');
    await page.getByLabel('Content-Type').fill('text/plain');
    await page.getByLabel('Custom metadata 2 value').fill('Moritz');
    await press('Save Metadata');
    await review();
    await close('Object Metadata');

    const object = before[key]!;
    const { TagSet: [owner] = [], Metadata } = object;
    // Starts from everything read before the edit, so the lookalikes have to be unchanged too, and
    // of the object only these three properties may differ.
    expect(await look(client)).toEqual({
      ...before,
      [key]: {
        ...object,
        TagSet: [owner, { Key: 'year', Value: '2027' }],
        ContentType: 'text/plain',
        Metadata: { ...Metadata, for: 'Moritz' },
      },
    });
  };

  await press(`Select bucket: ${Bucket}`);
  const review = () => approveCosts(page);
  await change(aws.client(), review);

  // Somebody else replaces the object, while the dialog is open.
  await choose(page, 'Edit metadata');
  await page.getByLabel('Cache-Control').fill('max-age=60');
  const replacement = { Body: 'newer', ContentType: 'text/csv', Metadata: { by: 'Max' } };
  await aws.client().send(new PutObjectCommand({ Bucket, Key: key, ...replacement }));
  await press('Save Metadata');
  await review();
  await page.getByText('The object was replaced while you were editing').waitFor();
  // The refused save must have left the other writer's object in place.
  const { [key]: replaced } = await look(aws.client());
  expect(replaced).toMatchObject({ content: 'newer', ContentType: 'text/csv', Metadata: { by: 'Max' } });
  // Only takes the edits over to the newer object. They still have to be saved.
  await press('Keep my changes');
  await press('Save Metadata');
  await review();
  await close('Object Metadata');
  // 'newer' has 5 bytes, so this waits until the list shows the replacement.
  await page
    .getByRole('row', { name: `Open object ${name}` })
    .getByText('5 B')
    .waitFor();
  const ofAws = await look(aws.client());
  // Only the edited field is applied: the type stays the other writer's 'text/csv' and does not go
  // back to the 'text/plain' that the dialog was opened with.
  expect(ofAws[key]).toEqual({ ...replaced, CacheControl: 'max-age=60' });

  // The same names at a compatible server are other objects.
  await signInToServer(page, server);
  await page.reload();
  await press(`Select bucket: ${Bucket}`);
  // No costs come up for approval here, so the review does nothing.
  await change(server.client(), async () => {});
  // Bucket and keys have the same names at both servers, so an edit sent to the wrong one would
  // show here.
  expect(await look(aws.client())).toEqual(ofAws);
});
