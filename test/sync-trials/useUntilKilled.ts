import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';
import type { LocalAws } from '../aws/index.ts';
import type { Lots } from './lots.ts';

/** One of them may be the last thing that a program does. */
const operations = [
  ...['ListObjectsV2', 'HeadObject', 'GetObject', 'PutObject', 'DeleteObject', 'CopyObject'],
  ...['CreateMultipartUpload', 'UploadPart', 'CompleteMultipartUpload'],
];

export interface KilledProgram {
  /** Gets its options as JSON, and prints what is done. */
  program: URL;
  name: string;
  options: object;
  /** With another one than SIGKILL, it ends by itself. */
  signal?: NodeJS.Signals;
  log(text: string): void;
}

/** Runs a program in a process of its own, and kills that at some moment, or when it has asked the server for something. */
export async function useUntilKilled(
  aws: LocalAws,
  { program, name, options, signal: killer = 'SIGKILL', log }: KilledProgram,
  lots: Lots,
): Promise<void> {
  const child = spawn(process.execPath, [program.pathname, JSON.stringify(options)], {
    env: { ...process.env, ...aws.env },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const closed = once(child, 'close');
  let errors = '';
  child.stderr.on('data', (chunk) => {
    errors += chunk;
  });
  const lines = createInterface(child.stdout).on('line', log);
  const kill = () => void child.kill(killer);
  await Promise.race([once(lines, 'line'), closed]);
  const operation = lots.pick(operations);
  const after = Math.floor(lots.next() * 5);
  const spare = lots.isDrawn(0.5) ? () => {} : aws.fault({ operation }, { after, times: 1, meanwhile: kill });
  const timer = setTimeout(kill, lots.next() * 1500);
  const [code, signal] = await closed;
  clearTimeout(timer);
  spare();
  if (signal !== killer && !(code === 0 && killer !== 'SIGKILL')) {
    throw new Error(`The program has ended by itself with ${code}: ${errors}`);
  }
  log(`${name} is ended by ${killer}`);
}
