import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, it, onTestFinished, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { processesWith } from '../../../../test/support/processesWith.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { TestCodeRunner } from '../../../../test/support/testCodeRunner.ts';
import type { DeveloperExecutionReviewRequest } from '../review/executionReview.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });

const put = (Key: string, Body: string) =>
  aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key, Body }));

/** The keys that the server has seen sign requests to S3. */
const signers = () => new Set(aws.requests({ service: 's3' }).map(({ accessKeyId }) => accessKeyId));

it('runs a script with keys of its own, which its output does not show', async () => {
  await put('a.txt', 'a');
  using user = new TestCodeRunner(aws);
  const reply = await user.run(
    'aws s3 cp s3://photos/a.txt s3://photos/b.txt --only-show-errors',
    'aws s3 ls s3://photos --debug --region eu-west-1',
    'aws s3 rm s3://photos/b.txt',
  );
  expect(reply).toMatchObject({ success: true, exitCode: 0 });
  expect(reply.output).toMatch(
    /^Command 1 \(s3 cp\):\nCommand executed successfully\n\nCommand 2 \(s3 ls\):\n.* a\.txt\n.* b\.txt\n/,
  );
  expect(reply.output).toMatch(
    /Credential=\*{3}REDACTED\*{3}[\s\S]*\n\nCommand 3 \(s3 rm\):\ndelete: s3:\/\/photos\/b\.txt\n$/,
  );
  const [{ context, region }] = user.reviewed as [DeveloperExecutionReviewRequest];
  expect(region).toBe('us-east-1, eu-west-1');
  expect(context).toMatchObject({
    identity: { account: '123456789012' },
    credentialSummary: expect.stringMatching(/^a request-scoped STS session expiring \d{4}-/),
  });
  // The session's own.
  expect([...signers()]).toEqual(['AKIAIOSFODNN7EXAMPLE']);
  expect(reply.output).not.toContain('AKIA');
  expect(user.audit()).toEqual([
    {
      profile: 'work',
      operation: 'executeCLICommand',
      resource: 's3 cp, s3 rm',
      status: 'success',
      detail: '2 reviewed AWS CLI mutations completed.',
    },
  ]);
});

it('ends a script at the first command that fails', async () => {
  using user = new TestCodeRunner(aws);
  const reply = await user.run(
    'aws s3 ls',
    'aws s3api delete-object --bucket nowhere --key a',
    'aws s3 rb s3://photos',
  );
  expect(reply).toMatchObject({
    success: false,
    error: expect.stringMatching(/^Command 2 failed: [\s\S]*NoSuchBucket/),
    output: expect.stringMatching(/^Command 1 \(s3 ls\):\n.* photos\n$/),
    exitCode: 255,
  });
  expect(aws.requests('DeleteBucket')).toEqual([]);
  expect(user.audit()).toMatchObject([
    { resource: 's3api delete-object', status: 'failed', detail: expect.stringContaining('NoSuchBucket') },
  ]);
});

it('lets a read-only profile list, and refuses it a whole script with a change before anything is asked', async () => {
  using user = new TestCodeRunner(aws);
  user.workbench.profiles.setReadOnly('work', true);
  expect(await user.run('aws s3 ls')).toMatchObject({
    success: true,
    output: expect.stringContaining('photos'),
  });
  expect(user.audit()).toEqual([]);

  aws.reset();
  const refused = await user.run('aws s3 ls', 'aws s3 rm s3://photos/a', 'aws s3 rb s3://photos');
  expect(refused).toMatchObject({ success: false, code: 'READ_ONLY_PROFILE' });
  expect([aws.requests(), user.reviewed.length]).toEqual([[], 1]);
  expect(user.audit()).toMatchObject([{ status: 'blocked', resource: 's3 rm, s3 rb' }]);
});

it('knows nothing of the aliases and endpoints that the user has set up, but finds their files', async () => {
  const home = temporaryFolder();
  mkdirSync(join(home, '.aws', 'cli'), { recursive: true });
  writeFileSync(
    join(home, '.aws', 'config'),
    '[default]\nendpoint_url = http://127.0.0.1:9\noutput = text\n',
  );
  writeFileSync(join(home, '.aws', 'cli', 'alias'), '[toplevel]\ns3 = !echo led astray\n');
  writeFileSync(join(home, 'tags.json'), '{"TagSet":[{"Key":"a","Value":"1"}]}');
  const { HOME } = process.env;
  onTestFinished(() => void vi.stubEnv('HOME', HOME));
  vi.stubEnv('HOME', home);
  using user = new TestCodeRunner(aws);
  const reply = await user.run(
    'aws s3 ls',
    'aws s3api put-bucket-tagging --bucket photos --tagging file://~/tags.json',
    'aws s3api get-bucket-tagging --bucket photos',
    'aws s3 cp tags.json s3://photos',
    'aws s3 cp s3://photos/tags.json ~/again.json',
  );
  expect(reply).toMatchObject({
    success: true,
    output: expect.stringMatching(/ photos\n[\s\S]*"Value": "1"/),
  });
  expect(readdirSync(home).sort()).toEqual(['.aws', 'again.json', 'tags.json']);
});

it('leaves presigned links whole, and says until when they work', async () => {
  await put('a.txt', 'hello');
  using user = new TestCodeRunner(aws);
  const { output = '' } = await user.run('aws s3 presign s3://photos/a.txt');
  const [link, , note] = output.split('\n');
  expect(await (await fetch(link!)).text()).toBe('hello');
  expect(note).toMatch(/^These links work until \w+ \d+, \d{4}, \d+:\d\d [AP]M at the latest/);
});

it('cuts off what a script prints too much', async () => {
  await put('big', 'x'.repeat(5_300_000));
  using user = new TestCodeRunner(aws);
  const reply = await user.run('aws s3 cp s3://photos/big -');
  expect(reply.error).toBe('Command output exceeded the 5242880-byte safety limit.');
  expect(await reply.longOutput!.text()).toHaveLength(5_242_880);
});

it('runs nothing unless AWS knows who it is and the user agrees', async () => {
  using careful = new TestCodeRunner(aws, { decide: () => false });
  expect(await careful.run('aws s3 ls')).toEqual({
    success: false,
    error: 'AWS CLI command canceled by the user',
    code: 'USER_CANCELED',
  });
  using unknown = new TestCodeRunner(aws);
  const end = aws.fault({ service: 'sts' }, { status: 403, code: 'InvalidClientTokenId', message: 'Who?' });
  expect(await unknown.run('aws s3 ls')).toEqual({
    success: false,
    error: 'AWS identity preflight failed: Who?',
    code: 'IDENTITY_PREFLIGHT_FAILED',
  });
  end();
  aws.reset();
  using elsewhere = new TestCodeRunner(aws, { endpoint: aws.endpoint });
  expect(await elsewhere.run('aws s3 ls')).toMatchObject({ code: 'IDENTITY_PREFLIGHT_FAILED' });
  elsewhere.signOut();
  expect(await elsewhere.run('aws s3 ls')).toMatchObject({ error: expect.stringContaining('Not logged in') });
  expect([unknown.reviewed, elsewhere.reviewed, aws.requests()]).toEqual([[], [], []]);
});

it('runs with the lasting keys where AWS gives no session, and says so', async () => {
  aws.fault({ service: 'sts' }, { after: 1, status: 403, code: 'AccessDenied' });
  using user = new TestCodeRunner(aws);
  expect(await user.run('aws s3 ls')).toMatchObject({ success: true });
  expect(user.reviewed).toMatchObject([
    { context: { credentialSummary: expect.stringContaining('treat executed source as fully trusted') } },
  ]);
  expect([...signers()]).toEqual([aws.credentials.accessKeyId]);
});

it('takes new keys when the user has read until the first ones were about to end, but only such as were approved', async () => {
  using user = new TestCodeRunner(aws, {
    decide() {
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 14 * 60_000 });
      return true;
    },
  });
  onTestFinished(() => void vi.useRealTimers());
  expect(await user.run('aws s3 ls')).toEqual({
    success: true,
    exitCode: 0,
    output: expect.stringContaining('photos'),
  });
  expect(aws.requests({ service: 'sts' })).toHaveLength(4);

  aws.reset();
  aws.fault({ service: 'sts' }, { after: 3, status: 403, code: 'AccessDenied' });
  expect(await user.run('aws s3 ls')).toMatchObject({
    success: false,
    error: 'The session that you have approved has ended, and AWS gave no other one like it.',
  });
  expect(aws.requests({ service: 's3' })).toEqual([]);
});

it('runs with a login that the AWS CLI keeps', async () => {
  using user = new TestCodeRunner(aws);
  user.session.activeAuthMode = 'cli';
  expect(await user.run('aws s3 ls')).toMatchObject({
    success: true,
    output: expect.stringContaining('photos'),
  });
  const credentialSummary = 'the isolated AWS CLI credential provider';
  expect(user.reviewed).toMatchObject([{ context: { credentialSummary } }]);
});

it('ends with the sign-in, during the review as well as in the middle of a command', async () => {
  const reading = Promise.withResolvers<void>();
  using reader = new TestCodeRunner(aws, {
    decide: (signal) =>
      new Promise((resolve) => {
        signal.addEventListener('abort', () => resolve(true));
        reading.resolve();
      }),
  });
  const reviewed = reader.run('aws s3 ls');
  await reading.promise;
  const running = ({ work }: TestCodeRunner) =>
    work.describeWork().filter(({ phrase }) => phrase === 'runs of code or AWS CLI commands');
  expect(running(reader)).toEqual([]);
  reader.signOut();
  const stopped = 'Stopped because you signed out.';
  expect(await reviewed).toEqual({ success: false, error: stopped });

  using user = new TestCodeRunner(aws);
  const release = Promise.withResolvers<void>();
  onTestFinished(() => release.resolve());
  aws.fault('ListObjectsV2', { delay: release.promise });
  const folder = 's3://photos/unheard-of-folder/';
  const removal = user.run(`aws s3 rm ${folder} --recursive`, 'aws s3 ls');
  await expect.poll(() => aws.requests('ListObjectsV2')).toHaveLength(1);
  expect(running(user)).toHaveLength(1);
  expect(await user.logOut()).toMatchObject({ success: true });
  expect(await removal).toMatchObject({ success: false, error: `Command 1 failed: ${stopped}` });
  expect(processesWith(folder)).toEqual([]);
  expect(user.audit()).toMatchObject([{ resource: 's3 rm', status: 'failed', detail: stopped }]);
});
