/*
 * Takes a deployed function back into the builder, deploys it again with more memory, and deletes
 * it. After each of these, the test asks the local AWS itself what has become of the function, its
 * role and the bucket's notifications. The steps build on each other: the second deployment must
 * carry along settings that only the first one was given, and the deletion must take account of a
 * permission added in between.
 */
import { IAM } from '@aws-sdk/client-iam';
import { Lambda } from '@aws-sdk/client-lambda';
import { CreateBucketCommand, GetBucketNotificationConfigurationCommand } from '@aws-sdk/client-s3';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { deployFromWindow } from '../support/deployFromWindow.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { openLambdaBuilder } from '../support/openLambdaBuilder.ts';

let aws: LocalAws;
let app: RunningApp;
beforeAll(async () => {
  aws = await startLocalAws();
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
  app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
});
afterAll(async () => {
  await app.close();
  await aws.stop();
});

it('a function is loaded back, gets more memory, keeps its own settings, and is deleted', async () => {
  const { page } = app;
  // The extra action and the environment variable are not touched again in the builder. They are
  // here to see whether the second deployment keeps them.
  await deployFromWindow(page, {
    functionName: 'resize',
    bucketName: 'photos',
    region: 'us-east-1',
    runtime: 'nodejs24.x',
    code: 'export const handler = async () => 1;',
    events: ['s3:ObjectCreated:*'],
    accessLevel: 'read-write',
    extraActions: ['dynamodb:PutItem'],
    environment: { BUCKET_NAME: 'thumbs' },
  });
  const builder = await openLambdaBuilder(page, 'photos');
  // The selector leaves out the button while it is marked as disabled, so the click waits until
  // the function can be loaded.
  await builder.locator('[aria-label="Redeploy resize"]:not([aria-disabled])').click();
  await builder.getByText('Deployment Summary').waitFor();
  await builder.getByText('Rollback and cleanup plan').waitFor();
  // Loading leads straight to the summary, so the test goes back to the settings and then forward
  // again through four steps.
  await builder.getByRole('button', { name: /Configure/ }).click();
  // End moves the slider to its highest value, the 10,240 MB that are expected below.
  await builder.getByRole('slider', { name: 'Memory' }).press('End');
  for (let step = 1; step < 5; step++) await builder.getByRole('button', { name: 'Next →' }).click();
  await builder.getByRole('button', { name: 'Deploy to AWS' }).click();
  await approveCosts(page);
  await builder.getByText('Deployment Successful!').waitFor();
  const lambda = new Lambda({ endpoint: aws.endpoint, region: 'us-east-1', credentials: aws.credentials });
  const { Configuration } = await lambda.getFunction({ FunctionName: 'resize' });
  expect(Configuration).toMatchObject({
    MemorySize: 10_240,
    Environment: { Variables: { BUCKET_NAME: 'thumbs' } },
  });
  const iam = new IAM({ endpoint: aws.endpoint, region: 'us-east-1', credentials: aws.credentials });
  // A role's ARN ends in its name, after the last slash: "arn:aws:iam::…:role/some-name" gives
  // "some-name".
  const RoleName = Configuration!.Role!.split('/').at(-1)!;
  const { PolicyDocument } = await iam.getRolePolicy({ RoleName, PolicyName: 'CorvaneLambdaAccess' });
  // IAM returns the document URL-encoded, so it is decoded before the search. The pattern also
  // wants the actions in this order and on one line.
  expect(decodeURIComponent(PolicyDocument!)).toMatch(/s3:PutObject.*dynamodb:PutItem/);

  // Another bucket may call it, too.
  await lambda.addPermission({
    FunctionName: 'resize',
    StatementId: 'films',
    Action: 'lambda:InvokeFunction',
    Principal: 's3.amazonaws.com',
    SourceArn: 'arn:aws:s3:::films',
  });
  // The question has to name the bucket films, whose permission was added outside the window.
  // Whoever deletes the function would cut that bucket off, too.
  await builder.getByRole('button', { name: 'Delete resize' }).click();
  const question = page.getByRole('alertdialog');
  await question.getByText('Bucket films').waitFor();
  await question.getByRole('button', { name: 'Delete function' }).click();
  await builder.getByText('No Lambda functions found').waitFor();
  await builder.getByText(`role/${RoleName}`).first().waitFor();
  // What is gone can be deployed anew.
  await builder.getByRole('button', { name: 'Deploy to AWS' }).waitFor();
  const { LambdaFunctionConfigurations } = await aws
    .client()
    .send(new GetBucketNotificationConfigurationCommand({ Bucket: 'photos' }));
  // The reply has no such list when the bucket notifies no function, hence the empty array in its
  // place.
  expect(LambdaFunctionConfigurations ?? []).toEqual([]);
});
