/*
 * Deploys a function for each pairing of trigger mode and language, puts an object into the
 * watched folder and waits for its upper-case twin. The cases share one program and one local AWS,
 * but each has its own bucket and function, so no case sees the objects of another.
 */
import { CreateBucketCommand, GetObjectCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import type { TriggerMode } from '@corvane/bridge/lambda/deployParams.ts';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { deployFromWindow, shoutingHandlers } from '../support/deployFromWindow.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';

let aws: LocalAws;
let app: RunningApp;
beforeAll(async () => {
  aws = await startLocalAws();
  app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
});
afterAll(async () => {
  // Either can be undefined if the setup failed, and the AWS must still be stopped when the
  // program never started.
  await app?.close();
  await aws?.stop();
});

const modes: TriggerMode[] = ['s3', 'eventbridge', 'sqs'];
const languages = Object.keys(shoutingHandlers) as (keyof typeof shoutingHandlers)[];
it.each(modes.flatMap((mode) => languages.map((language) => [mode, language] as const)))(
  'a function behind %s in %s runs on every new object in its folder',
  async (triggerMode, language) => {
    const s3 = aws.client();
    const functionName = `shout-${triggerMode}-${language}`;
    const Bucket = functionName.toLowerCase();
    await s3.send(new CreateBucketCommand({ Bucket }));
    const deployed = await deployFromWindow(app.page, {
      ...shoutingHandlers[language],
      functionName,
      triggerMode,
      region: aws.region,
      bucketName: Bucket,
      events: ['s3:ObjectCreated:*'],
      prefix: 'my photos/',
      outputPrefix: 'loud/',
    });
    expect(deployed).toMatchObject({ success: true });
    // S3 notifications carry keys URL-encoded, with a plus for a space. A handler that mixes up
    // the two, or leaves the é encoded, reads a key that does not exist.
    const Key = 'my photos/1+1 = é.txt';
    await s3.send(new PutObjectCommand({ Bucket, Key, Body: 'hello' }));
    const read = async () => {
      const { Body } = await s3.send(new GetObjectCommand({ Bucket, Key: `loud/${Key}` }));
      return await Body!.transformToString();
    };
    // Reading fails until the function has run, and the catch turns that into a value that simply
    // does not match yet.
    await expect.poll(() => read().catch(() => 'nothing yet'), { timeout: 120_000 }).toBe('HELLO');
  },
);
