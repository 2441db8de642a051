/*
 * Tries `checkCliPath` on a real temporary file and on paths that each fail a different check.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { checkCliPath } from './cliKeys.ts';

it('runs only a program that is there, by its whole path', () => {
  const folder = mkdtempSync(join(tmpdir(), 'aws cli-'));
  const program = join(folder, 'aws');
  // The execute bit in 0o700 satisfies `X_OK`; the empty file is never run.
  writeFileSync(program, '', { mode: 0o700 });
  expect(() => checkCliPath(program)).not.toThrow();
  rmSync(folder, { recursive: true });
  expect(() => checkCliPath(program)).toThrow(`awsCliPath does not exist or is not executable: ${program}`);
  expect(() => checkCliPath('aws')).toThrow('awsCliPath must be an absolute path, got: aws');
  // Being absolute, this path gets as far as the `$`, which is refused before the disk is looked
  // at.
  expect(() => checkCliPath('/opt/$HOME/aws')).toThrow('awsCliPath contains disallowed shell metacharacters');
});
