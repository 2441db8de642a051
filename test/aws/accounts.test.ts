/*
 * Checks how the local AWS keeps two accounts apart and which S3 requests it refuses. One server
 * is shared by the tests and emptied before each, after which Ada owns a bucket with one object
 * and Bob an empty bucket. Requests go through real S3 clients, one for each account, so refusals
 * arrive as the SDK's own errors. The last test starts a second server, since what a server lacks
 * is chosen when it starts.
 */
import {
  CompleteMultipartUploadCommand,
  CopyObjectCommand,
  type CopyObjectCommandInput,
  CreateBucketCommand,
  CreateMultipartUploadCommand,
  DeleteObjectCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
  PutBucketPolicyCommand,
  PutObjectCommand,
  PutObjectRetentionCommand,
  S3Client,
  UploadPartCopyCommand,
} from '@aws-sdk/client-s3';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { type AccessKey, startLocalAws } from './index.ts';

/**
 * The two account numbers must differ, as they are what tells the owners of the buckets apart.
 */
const ada = { accessKeyId: 'AKIAADA', secretAccessKey: 'ada', account: '111122223333' };
const bob = { accessKeyId: 'AKIABOB', secretAccessKey: 'bob', account: '444455556666' };
const aws = await startLocalAws({ accessKeys: [ada, bob] });
afterAll(() => aws.stop());

/**
 * With a single attempt, the SDK reports the first reply instead of trying again.
 */
const clientOf = (credentials: AccessKey, endpoint = aws.endpoint) =>
  new S3Client({ endpoint, region: aws.region, credentials, maxAttempts: 1 });
const [hers, his] = [clientOf(ada), clientOf(bob)];
const denied = { $metadata: { httpStatusCode: 403 } };
const film = { Bucket: 'hers', Key: 'a film' };

// Erasing comes first, or the buckets of the test before would still be there. Object Lock is
// switched on at creation because the retention test needs it.
beforeEach(async () => {
  await aws.erase();
  await hers.send(new CreateBucketCommand({ Bucket: 'hers', ObjectLockEnabledForBucket: true }));
  await his.send(new CreateBucketCommand({ Bucket: 'his' }));
  await hers.send(new PutObjectCommand({ ...film, Body: 'content', Metadata: { by: 'Ada' } }));
});

/**
 * What is in `more` comes last and so wins: with `Bucket: 'hers'` the copy stays within Ada's
 * bucket. The space in the source's key has to be encoded.
 */
const copy = (client: S3Client, more: Partial<CopyObjectCommandInput> = {}) =>
  client.send(new CopyObjectCommand({ Bucket: 'his', Key: 'copy', CopySource: 'hers/a%20film', ...more }));

test('an account reaches the bucket of another only as far as its policy lets it', async () => {
  await expect(copy(his)).rejects.toMatchObject({ name: 'AccessDenied' });
  // Ada may read the film, but the copy would be written to Bob's bucket, which has no policy that
  // lets her in.
  await expect(copy(hers)).rejects.toMatchObject({ name: 'AccessDenied' });
  // A reply to HEAD has no body to carry an error code, so this looks at the status instead of the
  // name.
  await expect(his.send(new HeadObjectCommand(film))).rejects.toMatchObject(denied);

  // The wildcard covers reading an object along with what belongs to it, such as its tags. The
  // resource names the objects and not the bucket itself, so listing stays forbidden.
  const statement = {
    Effect: 'Allow',
    Principal: { AWS: `arn:aws:iam::${bob.account}:root` },
    Action: 's3:GetObject*',
    Resource: 'arn:aws:s3:::hers/*',
  };
  const Policy = JSON.stringify({ Version: '2012-10-17', Statement: [statement] });
  await hers.send(new PutBucketPolicyCommand({ Bucket: 'hers', Policy }));
  await copy(his);
  // The body 'content' has 7 bytes, and the metadata shows that it came along with the copy.
  expect(await his.send(new HeadObjectCommand({ Bucket: 'his', Key: 'copy' }))).toMatchObject({
    ContentLength: 7,
    Metadata: { by: 'Ada' },
  });
  // Copying into a part is a different operation from CopyObject, and has to obey the same policy.
  const upload = { Bucket: 'his', Key: 'in parts' };
  const { UploadId } = await his.send(new CreateMultipartUploadCommand(upload));
  const part = { ...upload, UploadId, PartNumber: 1 };
  const { CopyPartResult } = await his.send(
    new UploadPartCopyCommand({ ...part, CopySource: 'hers/a%20film' }),
  );
  const Parts = [{ PartNumber: 1, ETag: CopyPartResult!.ETag }];
  await his.send(new CompleteMultipartUploadCommand({ ...part, MultipartUpload: { Parts } }));
  const { ContentLength } = await his.send(new HeadObjectCommand(upload));
  expect(ContentLength).toBe(7);

  // Neither deleting nor listing is among the allowed actions. The cast is for the compiler alone,
  // as the two commands have different types.
  for (const forbidden of [new DeleteObjectCommand(film), new ListObjectsV2Command({ Bucket: 'hers' })])
    await expect(his.send(forbidden as DeleteObjectCommand)).rejects.toMatchObject(denied);
  await aws.client().send(new DeleteObjectCommand(film));
});

test('refuses a bucket that belongs to another account than expected', async () => {
  const list = (ExpectedBucketOwner: string) =>
    hers.send(new ListObjectsV2Command({ Bucket: 'hers', ExpectedBucketOwner }));
  await list(ada.account);
  await expect(list(bob.account)).rejects.toMatchObject({ name: 'AccessDenied', ...denied });
  const within = { Bucket: 'hers', ExpectedBucketOwner: ada.account };
  // The owner of each side is checked by itself: here both are right, and below just the source's
  // is wrong.
  await copy(hers, { ...within, ExpectedSourceBucketOwner: ada.account });
  await expect(copy(hers, { ...within, ExpectedSourceBucketOwner: bob.account })).rejects.toMatchObject(
    denied,
  );
});

test('refuses a retention that is over', async () => {
  // One second ago is enough to be over, whether the date comes with a copy or is set on an
  // existing object.
  const [Mode, past] = ['GOVERNANCE', new Date(Date.now() - 1000)] as const;
  const refusal = { name: 'InvalidArgument' };
  const lock = { ObjectLockMode: Mode, ObjectLockRetainUntilDate: past };
  await expect(copy(hers, { Bucket: 'hers', ...lock })).rejects.toMatchObject(refusal);
  const Retention = { Mode, RetainUntilDate: past };
  const retain = new PutObjectRetentionCommand({ ...film, Retention });
  await expect(hers.send(retain)).rejects.toMatchObject(refusal);
});

test('lacks what a test wants it to lack, but for those who prepare data', async () => {
  // `await using` disposes of this server when the test ends, even if an expectation fails.
  await using server = await startLocalAws({ lacks: ['conditions', 'storageClasses'] });
  const client = clientOf(server.credentials, server.endpoint);
  const Bucket = 'films';
  await client.send(new CreateBucketCommand({ Bucket }));
  server.reset();
  const put = (more: object, to = client) =>
    to.send(new PutObjectCommand({ Bucket, Key: 'film', Body: 'content', ...more }));
  // STANDARD is accepted although storage classes are lacking; GLACIER below is not.
  await put({ Tagging: 'a=b', StorageClass: 'STANDARD' });
  const refusal = { name: 'NotImplemented', $metadata: { httpStatusCode: 501 } };
  for (const more of [{ IfNoneMatch: '*' }, { StorageClass: 'GLACIER' }])
    await expect(put(more)).rejects.toMatchObject(refusal);
  // The same storage class that was just refused goes through with the server's own client.
  await put({ StorageClass: 'GLACIER' }, server.client());
});
