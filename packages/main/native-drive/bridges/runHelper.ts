/*
 * Runs one helper command and hands back its output and exit code; it never rejects for a failed
 * run.
 */
import { execFile } from 'node:child_process';
import type { HelperCommand } from './driveHelper.ts';

interface HelperOutput {
  stdout: string;
  stderr: string;
  code: number;
}

/** Runs the helper to its end, for two minutes at most. */
export async function runHelper({ program, args, env }: HelperCommand): Promise<HelperOutput> {
  const options = { env, windowsHide: true, timeout: 120_000, maxBuffer: 4 * 1024 ** 2 };
  return await new Promise((resolve) => {
    execFile(program, args, options, (error, stdout, stderr) => {
      // An exit code of 3 stays 3. A failed launch or a timeout has no numeric code and becomes 1;
      // no error gives 0.
      const code = typeof error?.code === 'number' ? error.code : Number(error !== null);
      resolve({ stdout, stderr, code });
    });
  });
}
