/*
 * Signs in to the app in the two ways that lead through a browser, IAM Identity Center and the
 * login of the AWS CLI, and does so again once the session has ended. Both tests share one local
 * AWS with one bucket. A small script takes the browser's place and notes the addresses that it is
 * given; the test reads them and answers as the user would. Names, addresses and buttons are
 * entered by keyboard.
 */
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { AssumeRoleCommand, STSClient } from '@aws-sdk/client-sts';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it, onTestFinished } from 'vitest';
import { IdentityCenter } from '../aws/identityCenter.ts';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import {
  answerCliLogin,
  type CliLoginKeys,
  renewCliLogin,
  standInResources,
} from '../support/awsCliStandIn/index.ts';
import { launchApp } from '../support/launchApp.ts';

let aws: LocalAws;
beforeAll(async () => {
  aws = await startLocalAws();
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  await client.send(new PutObjectCommand({ Bucket: 'photos', Key: 'sunset.jpg', Body: 'red' }));
});
afterAll(() => aws.stop());

/** Takes the place of the user's browser. `address` settles with the next address that the program opens there. */
function startBrowser() {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-browser-'));
  // Registered with the running test, so startBrowser has to be called from within one.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'opened');
  // The folder comes first on the PATH of the app, so this script is found instead of the system's
  // xdg-open. It appends its first argument as a line to the file.
  writeFileSync(join(folder, 'xdg-open'), `#!/bin/sh\necho "$1" >> '${file}'\n`, { mode: 0o755 });
  let seen = 0;
  // The text ends in a line break, so the last piece after splitting is empty, or a line still
  // being written, and is dropped. Without a file nothing has been opened yet.
  const opened = () => (existsSync(file) ? readFileSync(file, 'utf8').split('\n').slice(0, -1) : []);
  const address = async () => {
    // With one address read, seen is 1, and this waits until a second line is there. Each call
    // thus gives the next address, in the order of opening.
    await expect.poll(() => opened().length).toBeGreaterThan(seen);
    return opened()[seen++]!;
  };
  return { folder, address };
}

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).press('Enter');
/** Types into the field that has the focus, once it is this one. */
const enter = async (page: Page, field: string, text: string) => {
  // Waiting for the focus proves that the user need not go to the field first; without it, the
  // text could land in the field before.
  await page.getByLabel(field).and(page.locator(':focus')).waitFor();
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
};
/** Puts off the question to a new user, and opens the bucket. */
const openBucket = async (page: Page) => {
  const question = page.getByRole('dialog', { name: 'What do you use S3 for?' });
  await question.press('Escape');
  await question.waitFor({ state: 'detached' });
  await press(page, 'Select bucket: photos');
};
/** The one account has a lasting session, and the bucket can be seen. */
const isSignedIn = async (page: Page) => {
  // Takes two digits of minutes or one hour. A session with 5 minutes left would not match, so a
  // renewed one is told from one that is about to end.
  await page.getByRole('button', { name: /^Work: (\d\dm|1h)/ }).waitFor();
  await page.getByText('sunset.jpg').waitFor();
  const saved = await page.evaluate(() => api.secureStoreGetAccounts());
  expect(saved).toMatchObject({ accounts: [{ label: 'Work' }] });
};

/** The program asks only every few seconds whether the user is done in the browser. */
const timeout = 120_000;

it('signs in through IAM Identity Center by keyboard, and again when the session has expired', {
  timeout,
}, async () => {
  const startUrl = 'https://corvane.awsapps.test/start';
  const account = { accountId: '123456789012', accountName: 'Main', emailAddress: 'main@corvane.test' };
  await using center = await IdentityCenter.start(aws, { [startUrl]: [{ ...account, roles: ['Admin'] }] });
  const browser = startBrowser();
  await using app = await launchApp({
    env: { ...aws.env, ...center.env, PATH: `${browser.folder}:${process.env.PATH}` },
  });
  const { page } = app;
  const confirm = async () => {
    await press(page, 'Open Authorization Page');
    // The address carries the code of this sign-in after "user_code=", and the approval is given
    // for just that code.
    center.decide((await browser.address()).split('user_code=')[1]!, 'approved');
  };

  await press(page, 'Use AWS SSO');
  await enter(page, 'AWS Identity Center Start URL', startUrl);
  await confirm();
  await enter(page, 'Profile Name', 'Work');
  // Set before the bucket is opened, so the very first listing meets an expired token. Calling
  // renew takes the fault away again.
  const renew = aws.fault('ListObjectsV2', { status: 400, code: 'ExpiredToken' });
  await openBucket(page);
  await press(page, 'Sign in again');
  // The fault must be gone before the new sign-in ends, or the listing would fail again with the
  // new session.
  renew();
  await press(page, 'Continue');
  await confirm();
  await press(page, 'Reauthenticate profile');
  await isSignedIn(page);
});

const hasAwsCli = ['/usr/local/bin/aws', '/opt/homebrew/bin/aws', '/usr/bin/aws'].some(existsSync);

it.skipIf(hasAwsCli || process.platform === 'win32')(
  'signs in with the AWS CLI by keyboard, and again when the session has expired',
  { timeout },
  async () => {
    const browser = startBrowser();
    const path = [browser.folder, join(standInResources, 'aws-cli', 'dist'), process.env.PATH].join(':');
    await using app = await launchApp({ env: { ...aws.env, PATH: path } });
    const { page } = app;
    // The address is awaited first, so the minutes of the keys count from the moment when the
    // login was opened.
    const logIn = async (minutes: number) => answerCliLogin(await browser.address(), await keysFor(minutes));

    await press(page, 'Browser CLI Login');
    await press(page, 'Continue');
    await enter(page, 'Profile name', 'Work');
    // So near their end, the keys are not reused.
    await logIn(5);
    await openBucket(page);
    await page.getByText('sunset.jpg').waitFor();

    // The app has a single profile here, so the first folder is the right one.
    const logins = join(app.userDataDir, '.aws-cli-login', 'profiles');
    // Puts keys in the cache that end at this moment, which saves waiting for the first ones to
    // run out.
    renewCliLogin(join(logins, readdirSync(logins)[0]!, 'cli', 'cache'), await keysFor(0));
    // Stands for the user coming back to the window, and gives the app a reason to look at its
    // session.
    await page.evaluate(() => window.dispatchEvent(new Event('focus')));
    await press(page, /^Work: Session expired/);
    await press(page, 'Continue');
    await press(page, 'Start Browser Login');
    await logIn(60);
    await isSignedIn(page);
  },
);

/** Keys of a role at the local AWS, of which the AWS CLI thinks that they last for so many minutes. */
async function keysFor(minutes: number): Promise<CliLoginKeys> {
  const { endpoint, region, credentials } = aws;
  const sts = new STSClient({ endpoint, region, credentials });
  const role = { RoleArn: 'arn:aws:iam::123456789012:role/Developer', RoleSessionName: 'ada' };
  const { Credentials: keys, AssumedRoleUser: user } = await sts.send(new AssumeRoleCommand(role));
  sts.destroy();
  // The minutes go just into expiresAt. The role is taken without a duration, so the local AWS is
  // not told of them.
  return {
    arn: user!.Arn!,
    accessKeyId: keys!.AccessKeyId!,
    secretAccessKey: keys!.SecretAccessKey!,
    sessionToken: keys!.SessionToken,
    expiresAt: new Date(Date.now() + minutes * 60_000).toISOString(),
  };
}
