/*
 * Hands transfer jobs to `startManagedJob` against a test server for AWS and looks at the batch
 * jobs that arrive there. Three accounts share the credentials but differ in Region or endpoint,
 * and each has a bucket of its name that is both the destination and the place of the manifest.
 * The buckets are made once, while the list of arrived jobs is shared and emptied before each
 * test.
 */
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import type { CrossProfileTransferJob, ManagedTransfer } from '@corvane/bridge/cross-profile/transferJob.ts';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { BatchJobs } from '../../../../test/support/batchJobs.ts';
import { testAccounts } from '../../testing/testAccounts.ts';
import { startManagedJob } from './startManagedJob.ts';

const batch = new BatchJobs();
const aws = await startAwsForTests({ answers: batch.answers });

const { accountClients } = testAccounts({
  ada: aws.credentials,
  china: { ...aws.credentials, region: 'cn-north-1' },
  server: { ...aws.credentials, endpointUrl: aws.endpoint, region: 'eu-west-1' },
});

beforeAll(async () => {
  // Each account has a bucket of its name, with the manifest in it.
  for (const [Bucket, home, LocationConstraint] of [
    ['ada', 'us-east-1', 'eu-west-1'],
    ['server', 'us-east-1', 'eu-west-1'],
    ['china', 'cn-north-1', 'cn-north-1'],
  ] as const) {
    // The client's Region need not be that of the bucket: "ada" is created through us-east-1 but
    // lies in eu-west-1.
    const client = aws.client({ region: home });
    await client.send(new CreateBucketCommand({ Bucket, CreateBucketConfiguration: { LocationConstraint } }));
    await client.send(new PutObjectCommand({ Bucket, Key: 'all.csv', Body: 'source,a' }));
  }
});
beforeEach(() => void batch.jobs.splice(0));

const managed = { roleArn: 'arn:aws:iam::1:role/copy', manifestKey: 'all.csv' };
const options = { destinationStorageClass: 'STANDARD_IA', destinationKmsKeyId: 'alias/there' };
/**
 * `chosen` replaces the usual managed options as a whole, so callers spread `managed` to change
 * one of them. The job's id stays the same, which makes a second call a repetition.
 */
const start = (chosen: Partial<ManagedTransfer> = managed, accountId = 'ada') => {
  const job = {
    id: 'xfer_1',
    destination: { accountId, bucket: accountId },
    options: { ...options, managed: { manifestBucket: accountId, ...chosen } },
  };
  return startManagedJob(accountClients, job as CrossProfileTransferJob, new AbortController().signal);
};

test('a job is handed over where its destination is, and only once when the answer is lost', async () => {
  // The server takes the job, but its first answer gets lost.
  aws.fault({ service: 's3-control' }, { cutReplyAfter: 0, times: 1 });
  const id = await start();
  expect(await start()).toBe(id);
  expect(batch.jobs).toMatchObject([{ id, region: 'eu-west-1' }]);
  const sent = aws.requests({ service: 's3-control' });
  // The lost request, its repetition and the second `start` make three, yet there is one job.
  expect(sent.map(({ region }) => region)).toEqual(['eu-west-1', 'eu-west-1', 'eu-west-1']);
  // S3 Control puts the account ID in front of the host name.
  expect(sent[0]?.host).toMatch(/^123456789012\./);
});

test.each([
  [
    'china',
    'aws-cn',
    { ...managed, reportBucket: 'reports' },
    '<Report><Enabled>true</Enabled><Bucket>arn:aws-cn:s3:::reports</Bucket><Format>Report_CSV_20180820</Format><Prefix>mirelo-transfer-reports/xfer_1</Prefix><ReportScope>AllTasks</ReportScope></Report>',
  ],
  ['ada', 'aws', managed, '<Report><Enabled>false</Enabled></Report>'],
])('what AWS reads from %s, in the partition %s', async (accountId, partition, chosen, report) => {
  await start(chosen, accountId);
  // If no job has arrived, the empty body makes the checks below fail with a readable message
  // instead of a TypeError here.
  const [{ body } = { body: '' }] = batch.jobs;
  for (const part of [
    report,
    '<ConfirmationRequired>false</ConfirmationRequired>',
    `<TargetResource>arn:${partition}:s3:::${accountId}</TargetResource>`,
    '<StorageClass>STANDARD_IA</StorageClass>',
    '<SSEAwsKmsKeyId>alias/there</SSEAwsKmsKeyId>',
    `<ObjectArn>arn:${partition}:s3:::${accountId}/all.csv</ObjectArn>`,
    '<ETag>',
    '<RoleArn>arn:aws:iam::1:role/copy</RoleArn>',
    '<Priority>10</Priority>',
  ])
    expect(body).toContain(part);
  // S3 gives an ETag in quotes, which must be gone from the manifest's, whether written plainly or
  // escaped.
  expect(body).not.toMatch(/<ETag>("|&quot;)/);
});

test('what cannot be handed over fails with the reason', async () => {
  await expect(start({ ...managed, roleArn: '' })).rejects.toThrow('requires a role ARN');
  await expect(start({ ...managed, manifestKey: 'none' })).rejects.toThrow(
    'manifest could not be read: There is no such object',
  );
  await expect(start(managed, 'server')).rejects.toThrow('Could not resolve the destination AWS account ID');
  // None of the three failures may leave a job behind.
  expect(batch.jobs).toEqual([]);
});
