import { expect, test } from 'vitest';
import { OutputRedaction } from './outputRedaction.ts';
import { joinOutput, RunOutput } from './runOutput.ts';

const keys = {
  accessKeyId: 'AKIAIOSFODNN7EXAMPLE',
  secretAccessKey: 'wJalrXUtnFEMI/K7MDENG+bPxRfiCYEXAMPLEKEY',
};
const redaction = new OutputRedaction(keys);
const notice = '\n[OUTPUT TRUNCATED - exceeded maximum output size]\n';

test('a key that is cut between two pieces is hidden, whatever the other stream prints meanwhile', () => {
  const output = new RunOutput(redaction);
  output.add(`one ${keys.secretAccessKey.slice(0, 15)}`, 'stdout');
  output.add('warning', 'stderr');
  output.add(keys.secretAccessKey.slice(15), 'stdout');
  const ended = output.end();
  expect(joinOutput(ended, 'files')).toBe('one ***REDACTED_SECRET_KEY***\n[ERRORS]\nwarning\nfiles');
  expect(joinOutput({ ...ended, stderr: '' }, undefined)).toBe('one ***REDACTED_SECRET_KEY***');
});

test.each([
  [undefined, { stdout: 'o', stderr: notice }],
  ['stdout', { stdout: `o${notice}`, stderr: '' }],
] as const)('one notice tells that output is missing (%s)', (noticeStream, ends) => {
  const output = new RunOutput(redaction, noticeStream);
  const line = `${'o'.repeat(5_242_880 - 1)}\n`;
  for (const stream of ['stdout', 'stderr', 'stdout'] as const) output.add(line, stream);
  const { stdout, stderr } = output.end();
  expect({ stdout: stdout.slice(line.length - 2).replace('\n', ''), stderr }).toEqual(ends);
});
