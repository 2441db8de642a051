import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout } from 'node:timers/promises';
import { expect } from 'vitest';

/**
 * Runs a program that counts up and prints each number that it has stored at the path that it is given, and kills it at some
 * moment. Answers the last number: the next one may have been stored as well, or in part.
 */
export async function countUntilKilled(program: string, path: string): Promise<number> {
  const child = spawn(process.execPath, ['--input-type=module', '-e', program, path], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const closed = once(child, 'close');
  let printed = '';
  child.stdout.on('data', (chunk) => {
    printed += chunk;
  });
  await once(child.stdout, 'data');
  await setTimeout(Math.random() * 100);
  child.kill('SIGKILL');
  expect(await closed).toEqual([null, 'SIGKILL']);
  return Number(printed.trimEnd().split('\n').at(-1));
}
