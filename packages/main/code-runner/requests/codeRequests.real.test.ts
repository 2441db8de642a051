/*
 * Sends code requests as a test user and checks the replies together with what reached the review
 * and AWS. The first two tests cover code that must not run, turned down either by the checks on
 * the request or by the user. The last one signs out while a script is running. The tests share
 * `aws`, but each has a user of its own.
 */
import type { CodeRequest } from '@corvane/bridge/code-runner/requests.ts';
import { expect, it } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestCodeRunner } from '../../../../test/support/testCodeRunner.ts';

const aws = await startAwsForTests();

it('asks neither AWS nor the user about code that cannot run', async () => {
  using user = new TestCodeRunner(aws);
  const error = async (code: unknown, language: unknown = 'python') => {
    const reply = await user.api.executeCode({ code, language } as CodeRequest);
    return reply.error;
  };
  expect([
    await error(' \n'),
    await error(5),
    await error('1', 'Python'),
    await error('1', 'toString'),
  ]).toEqual([
    'No code provided for execution',
    'No code provided for execution',
    'Unsupported execution language',
    'Unsupported execution language',
  ]);
  // Two bytes a character.
  expect(await error(`${'ü'.repeat(524_288)}1`)).toBe('Code exceeds maximum allowed length of 1048576 bytes');
  // This comes last because the handler looks for credentials before it looks at the code: signed
  // out, every case above would get the log-in message instead.
  user.signOut();
  expect(await error('1')).toBe('Please log in with AWS credentials before executing code.');
  expect([user.reviewed, aws.requests()]).toEqual([[], []]);
});

it('runs nothing that the user has refused', async () => {
  using user = new TestCodeRunner(aws, { decide: () => false });
  expect(await user.api.executeCode({ code: 'console.log(1)', language: 'javascript' })).toEqual({
    success: false,
    error: 'Code execution canceled by the user',
    code: 'USER_CANCELED',
  });
  expect(user.reviewed).toMatchObject([{ kind: 'code', region: 'us-east-1', source: 'console.log(1)' }]);
});

it('ends with the sign-in', async () => {
  using user = new TestCodeRunner(aws);
  const code = `
    const { S3Client, ListBucketsCommand } = require('@aws-sdk/client-s3');
    console.log('begun');
    new S3Client({}).send(new ListBucketsCommand({}));
    setInterval(() => {}, 1000);`;
  const running = user.api.executeCode({ code, language: 'javascript', timeout: 600_000 });
  // Log out only once the script's call has arrived, so that the sign-out meets a run under way.
  // The interval would keep the script going by itself.
  await expect.poll(() => aws.requests('ListBuckets')).toHaveLength(1);
  expect(await user.logOut()).toMatchObject({ success: true });
  expect(await running).toMatchObject({ success: false, output: expect.stringContaining('begun') });
});
