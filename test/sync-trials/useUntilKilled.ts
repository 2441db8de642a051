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

export interface TriedProgram {
  /** Gets its options as JSON, and prints what is done. */
  program: URL;
  options: object;
  log(text: string): void;
}

export interface KilledProgram extends TriedProgram {
  name: string;
  /** With another one than SIGKILL, it ends by itself. */
  signal?: NodeJS.Signals;
  /** In milliseconds after its first line. */
  longest?: number;
}

/** Starts a program in a process of its own. `ended` fails when that ends with an error, which a killed one does not. */
export function startProcess(aws: LocalAws, { program, options, log }: TriedProgram) {
  const child = spawn(process.execPath, [program.pathname, JSON.stringify(options)], {
    env: { ...process.env, ...aws.env },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  let errors = '';
  child.stderr.on('data', (chunk) => {
    errors += chunk;
  });
  const lines = createInterface(child.stdout).on('line', log);
  const ended = once(child, 'close').then(([code, signal]) => {
    if (code) throw new Error(`The program has ended with ${code}: ${errors}`);
    return signal as NodeJS.Signals | null;
  });
  return { child, lines, ended };
}

/** Runs a program in a process of its own, and kills that at some moment, or when it has asked the server for something. */
export async function useUntilKilled(
  aws: LocalAws,
  { name, signal: killer = 'SIGKILL', longest = 1500, ...program }: KilledProgram,
  lots: Lots,
): Promise<void> {
  const { child, lines, ended } = startProcess(aws, program);
  const kill = () => void child.kill(killer);
  await Promise.race([once(lines, 'line'), ended]);
  const operation = lots.pick(operations);
  const after = Math.floor(lots.next() * 5);
  const spare = lots.isDrawn(0.5) ? () => {} : aws.fault({ operation }, { after, times: 1, meanwhile: kill });
  const timer = setTimeout(kill, lots.next() * longest);
  const signal = await ended;
  clearTimeout(timer);
  spare();
  if (!signal && killer === 'SIGKILL') throw new Error('The program has ended by itself.');
  program.log(`${name} is ended by ${killer}`);
}
