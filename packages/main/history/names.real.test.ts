/*
 * Takes a bucket full of odd names back to an earlier moment and checks that no name is mistaken
 * for another. The objects are written, a moment is noted, and then some are changed, some deleted
 * and lookalikes added. The past is first read name by name, then restored as a whole, and the
 * bucket must equal what was seen at the start.
 */
import {
  CreateBucketCommand,
  DeleteObjectCommand,
  GetObjectCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { nextSecond } from '../../../test/support/nextSecond.ts';
import { listPage } from '../s3/listing/listPage.ts';
import { lookalikes, oddNames } from '../testing/testNames.ts';
import { TestHistory } from './testHistory.ts';

const aws = await startAwsForTests();

/** The content of all objects of a bucket, by their keys. */
async function look(client: S3Client, Bucket: string): Promise<Record<string, string>> {
  const { Contents = [] } = await listPage(client, { Bucket });
  const contents = Contents.map(async ({ Key = '' }) => {
    const { Body } = await client.send(new GetObjectCommand({ Bucket, Key }));
    return [Key, await Body!.transformToString()] as const;
  });
  return Object.fromEntries(await Promise.all(contents));
}

test.each(['AWS', 'a compatible server'])('every name gets back its own past at %s', async (place) => {
  const bucketName = place === 'AWS' ? 'aws' : 'own';
  const client = aws.client();
  const put = (Key: string, Body: string) =>
    client.send(new PutObjectCommand({ Bucket: bucketName, Key, Body }));
  await client.send(new CreateBucketCommand({ Bucket: bucketName }));
  const VersioningConfiguration = { Status: 'Enabled' } as const;
  await client.send(new PutBucketVersioningCommand({ Bucket: bucketName, VersioningConfiguration }));
  await Promise.all(oddNames.map((key) => put(key, `first ${key}`)));
  const before = await look(client, bucketName);
  // S3 tells times in whole seconds. The moment has to lie after all first writes and before the
  // second ones, or the past could not be told from what follows.
  const timestamp = await nextSecond();
  // The first ten names are deleted and all others overwritten, so both ways of losing the old
  // content are covered.
  const [changed, deleted] = [oddNames.slice(10), oddNames.slice(0, 10)];
  await Promise.all([
    ...changed.map((key) => put(key, `second ${key}`)),
    ...deleted.map((Key) => client.send(new DeleteObjectCommand({ Bucket: bucketName, Key }))),
    ...lookalikes.map((key) => put(key, `added ${key}`)),
  ]);

  using session = new TestHistory(aws.credentials, place === 'AWS' ? undefined : aws.endpoint);
  const { api } = session;
  // Collected rather than expected one by one, so that a failure shows every name that went wrong.
  const wrong: unknown[] = [];
  for (const key of oddNames) {
    // The folder part of the key: "a/b/c" gives "a/b/". Without a slash, lastIndexOf gives -1 and
    // the prefix is empty, which stands for the top of the bucket.
    const prefix = key.slice(0, key.lastIndexOf('/') + 1);
    const past = await api.timeTravelListAtTimestamp({ bucketName, timestamp, prefix });
    const object = past.success && past.objects.find((other) => other.key === key);
    // A folder's own marker is not listed in it.
    if (key === prefix) continue;
    if (!object) wrong.push(['list', key, past]);
    else {
      const { versionId } = object;
      const found = await api.versionDiffGetVersionText({ bucketName, key, versionId });
      if (!found.success || (await found.text.text()) !== `first ${key}`) wrong.push(['text', key, found]);
    }
  }
  expect(wrong).toEqual([]);

  const moment = { bucketName, timestamp };
  const plan = await api.timeTravelPlanRestore(moment);
  if (!plan.success) throw new Error(plan.error);
  // The plan only says what would be done; it is carried out by its id and with the confirmation.
  const outcome = await api.timeTravelExecuteRestore({ bucketName, planId: plan.planId, confirm: true });
  // Each odd name was changed or deleted, so all come back. The lookalikes did not exist at that
  // moment, so they go.
  expect(outcome).toMatchObject({
    success: true,
    restored: oddNames.length,
    deleted: lookalikes.length,
  });
  expect(await look(client, bucketName)).toEqual(before);
});
