/*
 * Runs real uploads through a worker against a local AWS server, with a small shell script in
 * place of the AWS CLI. renewLogin assumes a role and writes its keys to the config file, signIn
 * tells the worker whose login to expect, and upload then shows whether the two still agree. The
 * server, the worker and the folder are shared, so the steps of the test build on each other and
 * their order matters.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { AssumeRoleCommand, STSClient } from '@aws-sdk/client-sts';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../../../../test/aws/index.ts';
import { hashCliPrincipal } from '../../connections/index.ts';
import { TestWorker } from './testWorker.ts';

const bucketName = 'photos';
const folder = mkdtempSync(join(tmpdir(), 'cli session-'));
const program = join(folder, 'aws');
const filePath = join(folder, 'file.txt');

let aws: LocalAws;
let worker: TestWorker;

beforeAll(async () => {
  // Prints whatever file AWS_CONFIG_FILE names, so rewriting that file changes the keys handed
  // out. The mode makes the script executable.
  writeFileSync(program, '#!/bin/sh\ncat "$AWS_CONFIG_FILE"\n', { mode: 0o700 });
  writeFileSync(filePath, 'hello');
  aws = await startLocalAws();
  await aws.client().send(new CreateBucketCommand({ Bucket: bucketName }));
  worker = new TestWorker(aws.env);
});
beforeEach(() => aws.reset());
afterAll(async () => {
  await worker[Symbol.asyncDispose]();
  await aws.stop();
  rmSync(folder, { recursive: true });
});

/** Lets the AWS CLI hand out keys of this role from now on. */
async function renewLogin(role: string) {
  using sts = Object.assign(
    new STSClient({ endpoint: aws.endpoint, region: aws.region, credentials: aws.credentials }),
    {
      [Symbol.dispose]() {
        sts.destroy();
      },
    },
  );
  const RoleArn = `arn:aws:iam::123456789012:role/${role}`;
  const { Credentials, AssumedRoleUser } = await sts.send(
    new AssumeRoleCommand({ RoleArn, RoleSessionName: 'ada' }),
  );
  writeFileSync(join(folder, 'config'), JSON.stringify(Credentials));
  const arn = AssumedRoleUser!.Arn!;
  return { account: '123456789012', arn, arnHash: hashCliPrincipal(arn) };
}

type Identity = Awaited<ReturnType<typeof renewLogin>> & { accessKeyId?: string };

function signIn(identity: Identity, capturedAt: string, awsCliPath = program) {
  worker.signIn({
    authMode: 'cli',
    cliPaths: { awsCliPath, configPath: join(folder, 'config'), credentialsPath: join(folder, 'keys') },
    cliIdentity: { profileName: 'work', capturedAt, ...identity },
  });
}

const upload = () => worker.upload({ bucketName, s3Key: 'file.txt', filePath });

it('uses the keys of an AWS CLI login only while they belong to who signed in', async () => {
  const ada = await renewLogin('Developer');
  signIn(ada, 'first');
  expect([await upload(), await upload()]).toMatchObject([{ success: true }, { success: true }]);
  // Two uploads cost one identity request: the answer for the first also serves the second.
  expect(aws.requests('GetCallerIdentity').length).toBe(1);

  const admin = await renewLogin('Admin');
  // The sign-in still names the Developer role while the script now prints keys of Admin, so the
  // upload ends as paused.
  signIn(ada, 'first');
  const refused = { paused: true, error: expect.stringMatching(/^Upload paused: The AWS CLI session now /) };
  expect(await upload()).toMatchObject(refused);
  const { account, arn } = ada;
  expect(worker.heard.filter(({ type }) => type === 'cliIdentityChanged')).toEqual([
    {
      type: 'cliIdentityChanged',
      profileName: 'work',
      reason: expect.any(String),
      expected: { account, arn },
      actual: { account, arn: admin.arn },
    },
  ]);

  // The first sign-in, told again, lifts nothing. A new one does.
  signIn(ada, 'first');
  // Empties the request log, so that the empty list below proves that the refused upload sent the
  // server nothing.
  aws.reset();
  expect(await upload()).toMatchObject(refused);
  expect(aws.requests()).toEqual([]);
  // Both the identity and capturedAt differ now, and the identity matches the keys that the script
  // prints.
  signIn(admin, 'second');
  expect(await upload()).toMatchObject({ success: true });
});
