/*
 * Prepares a bucket with three notifications, one of them for a function that has since been
 * deleted, and tidies them up in the program's trigger dialog. The test removes the orphan, moves
 * the remaining function to another prefix and reads the configuration back from S3. A new object
 * under that prefix finally has to start the function, whose output proves that the saved change
 * takes effect.
 */
import { DeleteFunctionCommand, LambdaClient } from '@aws-sdk/client-lambda';
import {
  CreateBucketCommand,
  GetBucketNotificationConfigurationCommand,
  GetObjectCommand,
  PutBucketNotificationConfigurationCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { makeFunction } from '../support/makeFunction.ts';

/**
 * Writes the same object whatever the event says, so the mere existence of "size" shows that the
 * function ran. That key is outside the watched prefixes and does not start it again.
 */
const source = `import { S3Client, PutObjectCommand } from '@aws-sdk/client-s3';
export const handler = () =>
  new S3Client({}).send(new PutObjectCommand({ Bucket: 'photos', Key: 'size', Body: '100' }));
`;

let aws: LocalAws;
let app: RunningApp;
beforeAll(async () => {
  aws = await startLocalAws();
  const s3 = aws.client();
  await s3.send(new CreateBucketCommand({ Bucket: 'photos' }));
  const make = (FunctionName: string) => makeFunction(s3, { FunctionName, bucket: 'photos', source });
  const [resize, gone] = [await make('resize'), await make('gone')];
  // The Id doubles as the prefix: "uploads" watches "uploads/" and "old" watches "old/".
  const notify = (Id: string, LambdaFunctionArn: string) => ({
    Id,
    LambdaFunctionArn,
    Events: ['s3:ObjectCreated:*' as const],
    Filter: { Key: { FilterRules: [{ Name: 'prefix' as const, Value: `${Id}/` }] } },
  });
  const TopicArn = 'arn:aws:sns:us-east-1:123456789012:news';
  await s3.send(
    new PutBucketNotificationConfigurationCommand({
      Bucket: 'photos',
      NotificationConfiguration: {
        TopicConfigurations: [{ Id: 'news', TopicArn, Events: ['s3:ObjectRemoved:*'] }],
        LambdaFunctionConfigurations: [notify('uploads', resize), notify('old', gone)],
      },
    }),
  );
  const { region, credentials, endpoint } = s3.config;
  const lambda = new LambdaClient({ region, credentials, endpoint: endpoint! });
  // Deleted only after the notification has been set, because S3 checks that a destination exists
  // when it accepts a configuration. What remains is a trigger that points at nothing.
  await lambda.send(new DeleteFunctionCommand({ FunctionName: 'gone' }));
  app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
});
afterAll(async () => {
  await app.close();
  await aws.stop();
});

it('what a bucket starts is seen at a glance, cleaned up and changed', async () => {
  const { page } = app;
  const s3 = aws.client();
  await page.getByRole('button', { name: 'Select bucket: photos' }).click();
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  // The menu counts the two functions, while the dialog also counts the topic and so shows three.
  await page.getByRole('menuitem', { name: 'Lambda triggers 2' }).click();
  const dialog = page.getByRole('dialog', { name: 'Lambda Triggers — photos' });
  await dialog.getByText('3 triggers').waitFor();
  const orphan = dialog.getByRole('listitem').filter({ hasText: 'orphaned trigger' });
  await orphan.getByRole('button', { name: 'Delete Trigger' }).click();
  await dialog.getByRole('button', { name: 'Delete Trigger' }).click();
  await dialog.getByText('2 triggers').waitFor();

  // A click needs exactly one match, so this also relies on the topic's trigger having no such
  // button.
  await dialog.getByRole('button', { name: 'Edit Trigger' }).click();
  await dialog.getByLabel('Key Prefix Filter').fill('my photos/');
  await dialog.getByRole('button', { name: 'Save Changes' }).click();
  await dialog.getByText('my photos/').waitFor();
  const notifications = new GetBucketNotificationConfigurationCommand({ Bucket: 'photos' });
  // Arrays must agree in length here, so the orphan is gone and the topic, which the program did
  // not edit, is still there.
  expect(await s3.send(notifications)).toMatchObject({
    TopicConfigurations: [{ Id: 'news' }],
    LambdaFunctionConfigurations: [{ Id: 'uploads' }],
  });

  // Under the old prefix "uploads/" this key would not have started anything.
  await s3.send(new PutObjectCommand({ Bucket: 'photos', Key: 'my photos/a.jpg', Body: '' }));
  const size = () => s3.send(new GetObjectCommand({ Bucket: 'photos', Key: 'size' }));
  // GetObject rejects until the function has written the object, and waitFor repeats it until
  // then.
  const made = await vi.waitFor(size, { timeout: 60_000, interval: 200 });
  expect(await made.Body!.transformToString()).toBe('100');
});
