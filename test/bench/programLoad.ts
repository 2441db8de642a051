import { readFileSync, writeFileSync } from 'node:fs';
import type { RunningApp } from '../support/launchApp.ts';
import { watchFrames } from './frames.ts';

/** What it cost the program to do something. */
export interface Load {
  /** The milliseconds between the window's frames. */
  frames: number[];
  /** Of the main process with all its threads, in bytes; not known on every system. */
  memory: { before: number; highest: number } | undefined;
}

/** Watches the program until it is asked for the load. */
export async function watchLoad({ page, main }: RunningApp): Promise<() => Promise<Load>> {
  const framesSoFar = await watchFrames(page);
  const memorySoFar = watchMemory(main.pid!);
  return async () => ({ memory: memorySoFar(), frames: await framesSoFar() });
}

function watchMemory(pid: number): () => Load['memory'] {
  if (process.platform !== 'linux') return () => undefined;
  const read = (field: string) => {
    const status = readFileSync(`/proc/${pid}/status`, 'utf8');
    return Number(new RegExp(`${field}:\\s*(\\d+) kB`).exec(status)![1]) * 1024;
  };
  writeFileSync(`/proc/${pid}/clear_refs`, '5'); // lets the highest figure begin anew
  const before = read('VmRSS');
  return () => ({ before, highest: read('VmHWM') });
}

/**
 * Counts the processor time, in milliseconds, of the thread that answers the window: while it works, the window waits. Not
 * known on every system.
 */
export function watchAnsweringThread({ main: { pid } }: Pick<RunningApp, 'main'>): () => number | undefined {
  if (process.platform !== 'linux') return () => undefined;
  const read = () => Number.parseInt(readFileSync(`/proc/${pid}/task/${pid}/schedstat`, 'utf8'), 10) / 1e6;
  const before = read();
  return () => read() - before;
}
