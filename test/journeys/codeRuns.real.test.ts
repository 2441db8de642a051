import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, isAbsolute, join } from 'node:path';
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import type { CodeRequest } from '@corvane/bridge/code-runner/requests.ts';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { standInResources } from '../support/awsCliStandIn/index.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { pythonWithBoto3 } from '../support/pythonWithBoto3.ts';
import { findRunReview } from '../support/runReview.ts';
import { installToolchains, samplePrograms } from '../support/toolchains.ts';

let aws: LocalAws;
beforeAll(async () => {
  aws = await startLocalAws();
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
});
afterAll(() => aws.stop());

const TMPDIR = mkdtempSync(join(tmpdir(), 'corvane-runs-'));
const tools = join(TMPDIR, 'tools');
const PATH = [tools, join(standInResources, 'aws-cli', 'dist'), process.env.PATH].join(delimiter);
let app: RunningApp;
beforeAll(async () => {
  mkdirSync(tools);
  installToolchains(tools);
  const python = pythonWithBoto3();
  if (isAbsolute(python)) {
    writeFileSync(join(tools, 'python3'), `#!/bin/sh\nexec '${python}' "$@"\n`, { mode: 0o755 });
  }
  app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1', TMPDIR, PATH } });
});
afterAll(async () => {
  await app.close();
  rmSync(TMPDIR, { recursive: true });
});

/** The keys that have signed the requests of a program, by what it calls itself. */
const signersOf = (program: RegExp) => [
  ...new Set(
    aws.requests({ service: 's3', headers: { 'user-agent': program } }).map(({ accessKeyId }) => accessKeyId),
  ),
];
/** The local AWS gives all sessions the same. */
const sessionKey = 'AKIAIOSFODNN7EXAMPLE';

const hasAwsCli = ['/usr/local/bin/aws', '/opt/homebrew/bin/aws', '/usr/bin/aws'].some(existsSync);

it.skipIf(hasAwsCli || process.platform === 'win32')(
  'runs a script of AWS CLI commands once the user has seen it, with keys for this run alone',
  async () => {
    await app.page.getByRole('button', { name: 'Application tools' }).click();
    await app.page.getByRole('menuitem', { name: /^AWS CLI/ }).click();
    const terminal = app.page.getByRole('dialog', { name: 'AWS CLI Terminal' });
    const command = 'aws s3 mb s3://holidays\naws s3 ls\naws s3 rb s3://holidays';
    await terminal.getByRole('textbox', { name: 'Command Preview' }).fill(command);
    await terminal.getByRole('button', { name: 'Run Command' }).click();
    const { page, approve } = await findRunReview(TMPDIR);
    await page.getByText('arn:aws:sts::123456789012:user/moto').waitFor();
    await page.getByText('aws s3 rb s3://holidays').waitFor();
    await approve();
    const output = terminal.getByRole('region', { name: 'Terminal Output' });
    await output.getByText('remove_bucket: holidays').waitFor();
    expect(await output.innerText()).toMatch(/make_bucket: holidays[\s\S]* holidays\n[\s\S]* photos\n/);
    expect(signersOf(/aws-cli/)).toEqual([sessionKey]);
  },
);

const script = `
  const { S3Client, ListBucketsCommand } = require('@aws-sdk/client-s3');
  const client = new S3Client({ customUserAgent: 'snippet-NAME' });
  client.send(new ListBucketsCommand({})).then(({ Buckets }) => console.log('Buckets:', Buckets[0].Name));
`;

it.each([
  ['javascript', script],
  ['typescript', script.replace('client =', 'client: unknown =')],
  [
    'python',
    `
import boto3, botocore.config
client = boto3.client("s3", config=botocore.config.Config(user_agent_extra="snippet-NAME"))
print("Buckets:", client.list_buckets()["Buckets"][0]["Name"])`,
  ],
] as const)('runs %s once the user has seen it, with keys for this run alone', async (language, source) => {
  const code = source.replace('NAME', language);
  const reply = app.page.evaluate((input) => api.executeCode(input), { code, language });
  const { page, approve } = await findRunReview(TMPDIR);
  await page.getByText(`snippet-${language}`).waitFor();
  await approve();
  expect(await reply).toMatchObject({ success: true, output: expect.stringContaining('Buckets: photos') });
  expect(signersOf(new RegExp(`snippet-${language}`))).toEqual([sessionKey]);
});

it.skipIf(process.platform === 'win32').each(Object.entries(samplePrograms))(
  'builds %s without any keys, and runs it with those of the run',
  async (language, code) => {
    const reply = app.page.evaluate((input) => api.executeCode(input), { code, language } as CodeRequest);
    const { approve } = await findRunReview(TMPDIR);
    await approve();
    expect(await reply).toMatchObject({
      success: true,
      output: expect.stringMatching(/^(go|mvn|cargo|dotnet) .*\nus-east-1 true \*{3}REDACTED\*{3}$/),
    });
  },
);
