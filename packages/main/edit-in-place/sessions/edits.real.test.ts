import { existsSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { GetObjectTaggingCommand, PutObjectTaggingCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testBucket.ts';
import { TestEdits } from './testEdits.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { head, objects, places, put, remove } = testBucket(aws);
const patience = { timeout: 15_000 };

test.each(places)('a save at %s goes back to the object, which keeps all else', async (_place, endpoint) => {
  using edits = new TestEdits(aws.credentials, endpoint);
  await put('docs/list.md', 'first', {
    ContentType: 'text/x-notes',
    CacheControl: 'no-cache',
    StorageClass: 'STANDARD_IA',
    Metadata: { author: 'Ana', 'mirelo-local-mtime': '1' },
    Tagging: 'topic=sea',
  });
  const { localPath, fileName } = await edits.open('docs/list.md');
  expect(edits.opened).toEqual([localPath]);
  expect(fileName).toBe('list.md');
  expect(readFileSync(localPath, 'utf8')).toBe('first');
  expect(statSync(localPath).mode & 0o777).toBe(0o600);

  // What others set meanwhile stays as well.
  const TagSet = [{ Key: 'topic', Value: 'land' }];
  await aws
    .client()
    .send(new PutObjectTaggingCommand({ Bucket: 'photos', Key: 'docs/list.md', Tagging: { TagSet } }));
  writeFileSync(localPath, 'second');
  await expect.poll(objects, patience).toEqual({ 'docs/list.md': 'second' });
  await expect.poll(() => edits.told, patience).toEqual(['started', 'uploading', 'uploaded']);
  expect(await head('docs/list.md')).toMatchObject({
    ContentType: 'text/x-notes',
    CacheControl: 'no-cache',
    StorageClass: 'STANDARD_IA',
    Metadata: { author: 'Ana' },
  });
  expect((await head('docs/list.md')).Metadata).not.toHaveProperty('mirelo-local-mtime');
  const tags = new GetObjectTaggingCommand({ Bucket: 'photos', Key: 'docs/list.md' });
  expect((await aws.client().send(tags)).TagSet).toEqual(TagSet);

  const { id } = await edits.now();
  expect(await edits.api.editInPlaceStop({ sessionId: id })).toEqual({ success: true });
  expect(existsSync(localPath)).toBe(false);
});
