import type { ChildProcess } from 'node:child_process';
import { StringDecoder } from 'node:string_decoder';

export type OutputStream = 'stdout' | 'stderr';

export interface OutputCall {
  /** With more bytes than that on one of its two output streams the program is ended; the rest is cut off. */
  outputLimit?: number | undefined;
  /** The same for both streams together. Without any limit, no output is kept. */
  totalOutputLimit?: number;
  /** Gets the output as it comes, up to the limits. */
  onOutput?(text: string, stream: OutputStream): void;
}

export type ProgramOutput = Record<OutputStream, string>;

/** Answers the output of a program, which grows until its streams close. */
export function collectOutput(
  child: ChildProcess,
  { outputLimit, totalOutputLimit, onOutput }: OutputCall,
  onTooMuch: () => void,
): ProgramOutput {
  const isKept = outputLimit !== undefined || totalOutputLimit !== undefined;
  const output: ProgramOutput = { stdout: '', stderr: '' };
  let totalLeft = totalOutputLimit ?? Number.POSITIVE_INFINITY;
  for (const name of ['stdout', 'stderr'] as const) {
    let left = outputLimit ?? Number.POSITIVE_INFINITY;
    // A character may come in two pieces, and one that is cut in two is left out.
    const decoder = new StringDecoder('utf8');
    // Without a free file handle there are no streams, and the event that says so is yet to come.
    child[name]?.on('data', (piece: Buffer) => {
      const fitting = piece.subarray(0, Math.min(left, totalLeft));
      left -= fitting.length;
      totalLeft -= fitting.length;
      const text = decoder.write(fitting);
      if (text && isKept) output[name] += text;
      if (text) onOutput?.(text, name);
      if (fitting.length < piece.length) onTooMuch();
    });
  }
  return output;
}
