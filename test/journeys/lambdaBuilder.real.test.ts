import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';

let aws: LocalAws;
let app: RunningApp;
beforeAll(async () => {
  aws = await startLocalAws();
  const s3 = aws.client();
  // Another Region than the one that the user has signed in to.
  const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
  await s3.send(new CreateBucketCommand({ Bucket: 'photos', CreateBucketConfiguration }));
  await s3.send(new PutObjectCommand({ Bucket: 'photos', Key: 'uploads/my cat.txt', Body: 'Miau' }));
  app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
});
afterAll(async () => {
  await app.close();
  await aws.stop();
});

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

async function openBuilder(): Promise<Locator> {
  const { page } = app;
  await page.getByRole('button', { name: 'Select bucket: photos' }).click();
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  await page.getByRole('menuitem', { name: 'Developer tools' }).click();
  await page.getByRole('button', { name: /^Lambda Builder/ }).click();
  const builder = page.getByRole('dialog', { name: 'Lambda Builder' });
  await builder.getByText('Lambda functions in eu-west-1').waitFor();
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
    await editor.fill(`${code}\n)`);
    await builder.locator('.cm-lintRange-error').first().waitFor();
    await editor.fill(code);
    await builder.locator('.cm-lintRange-error').waitFor({ state: 'detached' });
    await next.click();

    await builder.getByRole('textbox', { name: 'Object key' }).fill('uploads/my cat.txt');
    await builder.getByRole('switch', { name: 'Use the real object' }).click();
    aws.reset();
    await builder.getByRole('button', { name: 'Run handler locally' }).click();
    const result = builder.getByRole('region', { name: 'Simulation result' });
    await result.getByText('Simulation passed').waitFor();
    const told = await result.innerText();
    expect(told).toContain('AWS calls that would change data (1)');
    expect(told).toMatch(/s3:(PutObject|put_object) .*loud/);
    expect(told).toContain('"Miau"');
    const methods = aws.requests({ service: 's3' }).map(({ method }) => method);
    expect(methods.filter((method) => method !== 'GET' && method !== 'HEAD')).toEqual([]);

    // The draft brings all of it back.
    await builder.getByRole('button', { name: 'Save Draft' }).click();
    await builder.getByRole('button', { name: 'Cancel' }).click();
    await builder.waitFor({ state: 'detached' });
    await page.reload();
    const again = await openBuilder();
    await again.getByText('Restored draft from').waitFor();
    await again.getByRole('button', { name: 'Next →' }).click();
    expect(await again.getByRole('textbox', { name: 'Prefix' }).inputValue()).toBe('uploads/');
    await again.getByRole('button', { name: 'Next →' }).click();
    await again.getByText('Modified').waitFor();

    // What no draft has is not lost by one key.
    await again.getByRole('textbox', { name: 'Handler code' }).fill('changed');
    await page.keyboard.press('Escape');
    await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
    await again.getByRole('button', { name: 'Cancel' }).click();
    await page.getByRole('alertdialog').getByRole('button', { name: 'Discard changes' }).click();
    await again.waitFor({ state: 'detached' });
  },
);
