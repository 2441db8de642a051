/*
 * Drives the Lambda builder in the running app against a local AWS: writing and trying a handler,
 * deploying a function, sending it older objects, and recovering from a refused deployment. One
 * AWS and one app serve all tests here, so buckets and functions stay behind for the tests that
 * follow. Tests that create a bucket of their own therefore give it a name of its own, and reload
 * the page before they open the builder on it. What the window claims is held against the requests
 * that the local AWS has recorded.
 */
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AwsRequest, type LocalAws, startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { openLambdaBuilder } from '../support/openLambdaBuilder.ts';

let aws: LocalAws;
let app: RunningApp;
beforeAll(async () => {
  aws = await startLocalAws();
  const s3 = aws.client();
  // Another Region than the one that the user has signed in to.
  const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
  await s3.send(new CreateBucketCommand({ Bucket: 'photos', CreateBucketConfiguration }));
  // The space in the key is on purpose. S3 writes it as a plus sign in its events,
  // "uploads/my+cat.txt", so a handler that does not decode the key asks for an object that does
  // not exist.
  await s3.send(new PutObjectCommand({ Bucket: 'photos', Key: 'uploads/my cat.txt', Body: 'Miau' }));
  app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
});
// The app goes first, so that it does not lose the AWS it talks to while it is still running.
afterAll(async () => {
  await app.close();
  await aws.stop();
});

/**
 * The keys serve both as part of the test title and as the names of the radio buttons, so they
 * must match the window's wording. Both handlers do the same: one read, one write of the text in
 * capitals, and the unchanged text as the result. That lets one test expect the same of both.
 */
const handlers = {
  'Node.js 24.x': `import { S3Client, GetObjectCommand, PutObjectCommand } from '@aws-sdk/client-s3';
const s3 = new S3Client({});
export const handler = async (event: any) => {
  const Key = decodeURIComponent(event.Records[0].s3.object.key.replaceAll('+', ' '));
  const { Body } = await s3.send(new GetObjectCommand({ Bucket: 'photos', Key }));
  const text = await Body!.transformToString();
  await s3.send(new PutObjectCommand({ Bucket: 'photos', Key: 'loud/cat.txt', Body: text.toUpperCase() }));
  return text;
};`,
  'Python 3.14': `import boto3, urllib.parse
s3 = boto3.client("s3")
def lambda_handler(event, context):
    key = urllib.parse.unquote_plus(event["Records"][0]["s3"]["object"]["key"])
    text = s3.get_object(Bucket="photos", Key=key)["Body"].read().decode()
    s3.put_object(Bucket="photos", Key="loud/cat.txt", Body=text.upper())
    return text`,
};

/**
 * Waits for the heading with the Region, so that callers go on only when the builder has settled
 * on the Region of the bucket. The defaults fit the bucket from the setup; buckets created without
 * a location are in us-east-1.
 */
async function openBuilder(bucket = 'photos', region = 'eu-west-1'): Promise<Locator> {
  const builder = await openLambdaBuilder(app.page, bucket);
  await builder.getByText(`Lambda functions in ${region}`).waitFor();
  return builder;
}

it.each(Object.entries(handlers))(
  'a handler on %s is written, mended, and tried on a real object',
  async (runtime, code) => {
    const { page } = app;
    const builder = await openBuilder();
    const next = builder.getByRole('button', { name: 'Next →' });
    await builder.getByRole('radio', { name: runtime }).click();
    await next.click();
    await builder.getByRole('textbox', { name: 'Prefix' }).fill('uploads/');
    await next.click();

    const editor = builder.getByRole('textbox', { name: 'Handler code' });
    // A lone closing parenthesis is a syntax error in TypeScript and in Python alike.
    await editor.fill(`${code}\n)`);
    // The mark has to be seen before the code is mended. Without this wait, the one for its
    // disappearance could pass before anything was checked.
    await builder.locator('.cm-lintRange-error').first().waitFor();
    await editor.fill(code);
    await builder.locator('.cm-lintRange-error').waitFor({ state: 'detached' });
    await next.click();

    await builder.getByRole('textbox', { name: 'Object key' }).fill('uploads/my cat.txt');
    await builder.getByRole('switch', { name: 'Use the real object' }).click();
    // Forgets the requests made so far, so that the check of the methods below sees only what the
    // run itself has caused.
    aws.reset();
    await builder.getByRole('button', { name: 'Run handler locally' }).click();
    const result = builder.getByRole('region', { name: 'Simulation result' });
    await result.getByText('Simulation passed').waitFor();
    const told = await result.innerText();
    // The read of the object is not counted; the one change is the write to loud/cat.txt.
    expect(told).toContain('AWS calls that would change data (1)');
    // The call is named as the runtime's own SDK names it: PutObject in Node.js, put_object in
    // Python.
    expect(told).toMatch(/s3:(PutObject|put_object) .*loud/);
    // The handler returns the text as it was read, so this is "Miau" and not "MIAU". It also shows
    // that the real object was read.
    expect(told).toContain('"Miau"');
    const methods = aws.requests({ service: 's3' }).map(({ method }) => method);
    // The window's word is not enough here: a write that got through would appear at AWS as a PUT.
    expect(methods.filter((method) => method !== 'GET' && method !== 'HEAD')).toEqual([]);

    // The draft brings all of it back.
    await builder.getByRole('button', { name: 'Save Draft' }).click();
    // No question comes up this time, as the draft holds everything. Further down, the same button
    // asks first, because the code was changed after the draft was restored.
    await builder.getByRole('button', { name: 'Cancel' }).click();
    await builder.waitFor({ state: 'detached' });
    // After a reload, nothing is left in the page's memory, so the draft has to come from where it
    // was stored.
    await page.reload();
    const again = await openBuilder();
    await again.getByText('Restored draft from').waitFor();
    await again.getByRole('button', { name: 'Next →' }).click();
    expect(await again.getByRole('textbox', { name: 'Prefix' }).inputValue()).toBe('uploads/');
    await again.getByRole('button', { name: 'Next →' }).click();
    await again.getByText('Modified').waitFor();

    // What no draft has is not lost by one key.
    await again.getByRole('textbox', { name: 'Handler code' }).fill('changed');
    // Escape must only raise the question. Cancelling that question keeps the builder open, which
    // the next press of its own Cancel button relies on.
    await page.keyboard.press('Escape');
    await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
    await again.getByRole('button', { name: 'Cancel' }).click();
    await page.getByRole('alertdialog').getByRole('button', { name: 'Discard changes' }).click();
    await again.waitFor({ state: 'detached' });
  },
);

it.each(['Direct S3 notification', 'EventBridge rule', 'SQS buffer'])(
  'a function is deployed from the window by way of: %s',
  async (delivery) => {
    const { page } = app;
    const s3 = aws.client();
    // Gives each way of delivery its own bucket: photos-dir, photos-eve and photos-sqs. The
    // functions and notifications of one round thus do not meet those of another.
    const Bucket = `photos-${delivery.slice(0, 3).toLowerCase()}`;
    await s3.send(new CreateBucketCommand({ Bucket }));
    const put = (Key: string) => s3.send(new PutObjectCommand({ Bucket, Key, Body: 'Miau' }));
    // These objects exist before there is a function, so no event is sent for them and only the
    // backfill can reach them. With the cat.txt that is put later, they make up the 41 objects.
    await Promise.all(Array.from({ length: 40 }, (_, index) => put(`my photos/old ${index}`)));
    await page.reload();
    const builder = await openBuilder(Bucket, 'us-east-1');
    const next = builder.getByRole('button', { name: 'Next →' });
    await next.click();
    await builder.getByRole('radio', { name: delivery }).click();
    await builder.getByRole('textbox', { name: 'Prefix' }).fill('my photos/');
    await next.click();
    await next.click();
    await next.click();
    await builder.getByText('Rollback and cleanup plan').waitFor();
    // The rehearsal must leave nothing behind that hinders the real deployment, which starts right
    // after it.
    await builder.getByRole('button', { name: 'Rehearse cleanup failure locally' }).click();
    await builder.getByText('Rollback needs manual cleanup.').waitFor();
    await builder.getByRole('button', { name: 'Deploy to AWS' }).click();
    await approveCosts(page);
    await builder.getByText('Deployment Successful!').waitFor();

    await builder.getByRole('button', { name: 'Live tail' }).click();
    // Put only when the function and the live tail are there. The key can show up in the log only
    // if the chosen way of delivery has really called the function.
    await put('my photos/cat.txt');
    await builder.getByRole('log').getByText('my photos/cat.txt').first().waitFor();

    // From the tenth on, calls wait until the user has stopped it.
    const isCall = ({ path }: AwsRequest) => path.endsWith('/invocations');
    const stopped = Promise.withResolvers<void>();
    aws.reset();
    // Ten calls are answered at once; later ones hang until `stopped` is resolved.
    aws.fault(isCall, { after: 10, delay: stopped.promise });
    await builder.getByRole('button', { name: 'Count matching objects' }).click();
    await builder.getByRole('button', { name: 'Process 41 object(s)' }).click();
    await approveCosts(page);
    // Ten answered calls and ten hanging ones make 20. The backfill then stands still with 21 of
    // its 41 objects not yet sent, which gives the test time to close the builder and come back.
    await expect.poll(() => aws.requests(isCall).length, { timeout: 20_000 }).toBe(20);
    // Whoever has closed the builder finds it again. The dialog has a button of this name in its corner, too.
    await builder.getByRole('button', { name: 'Close' }).last().click();
    await builder.waitFor({ state: 'detached' });
    // The returned locator is not needed: Playwright looks a locator up anew at each use, so
    // `builder` finds the reopened builder as well.
    await openBuilder(Bucket, 'us-east-1');
    await builder.getByText(/^Sent \d+ of 41$/).waitFor();
    await builder.getByRole('button', { name: 'Stop', exact: true }).click();
    await builder.getByRole('button', { name: 'Stopping…' }).waitFor();
    // Released only after the window shows that it is stopping, so that the stop comes while calls
    // are still under way.
    stopped.resolve();
    await builder.getByRole('list', { name: 'Running backfills' }).waitFor({ state: 'detached' });
    // Still 20: the calls that were waiting may end, but none of the other 21 objects is sent
    // after the stop.
    expect(aws.requests(isCall)).toHaveLength(20);
  },
);

it('a deployment that AWS refuses says where it has stopped, and can be tried again', async () => {
  const { page } = app;
  await aws.client().send(new CreateBucketCommand({ Bucket: 'refused' }));
  await page.reload();
  const builder = await openBuilder('refused', 'us-east-1');
  // Four presses lead from the first step to the fifth, where the deploy button is.
  for (let step = 1; step < 5; step++) await builder.getByRole('button', { name: 'Next →' }).click();
  // Refuses only the first POST to Lambda, so the second attempt gets through without any change
  // to the fault.
  aws.fault(
    { service: 'lambda', method: 'POST' },
    { times: 1, status: 400, code: 'CodeStorageExceededException', message: 'No room for code' },
  );
  const deploy = builder.getByRole('button', { name: 'Deploy to AWS' });
  await deploy.click();
  await approveCosts(page);
  const progress = builder.getByRole('region', { name: 'Deployment Progress' });
  // Looks for the message inside the very item that is marked as failed, so a message shown at
  // another step would not do.
  await progress
    .getByRole('listitem')
    .filter({ has: page.getByLabel('Failed') })
    .getByText('No room for code')
    .waitFor();
  // The second attempt has to wait until the first has been undone; otherwise both would work on
  // the same resources at once.
  await builder.getByText('Registered rollback actions completed. Verify AWS state.').waitFor();
  await deploy.click();
  await approveCosts(page);
  await builder.getByText('Deployment Successful!').waitFor();
});
