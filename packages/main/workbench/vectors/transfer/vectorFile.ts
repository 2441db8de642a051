import type { ImportFile, IndexShape } from '@corvane/bridge/workbench/vectors.ts';
import { readLines } from '../../../disk/readLines.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import { readVectorLine, type WholeVector } from './vectorLine.ts';

/** So many lines are named. Who has more bad ones finds the cause in these. */
const namedFaults = 20;

interface Reading {
  signal: AbortSignal;
  /** Hears how many vectors there were so far. */
  onProgress?: (vectors: number) => void;
}

/** Looks whether an index would take each line of a file. */
export async function examineFile(
  path: string,
  shape: IndexShape,
  { signal, onProgress }: Reading,
): Promise<Pick<ImportFile, 'vectorCount' | 'faults' | 'faultCount'>> {
  const lineOfKey = new Map<string, number>();
  const found = { vectorCount: 0, faultCount: 0, faults: [] as ImportFile['faults'] };
  for await (const { line, text } of linesWithVectors(path)) {
    signal.throwIfAborted();
    try {
      const { key } = readVectorLine(text, shape);
      const earlier = lineOfKey.get(key);
      if (earlier) throw new Error(`Its key stands in line ${earlier} already.`);
      lineOfKey.set(key, line);
      onProgress?.(++found.vectorCount);
    } catch (error) {
      found.faultCount++;
      if (found.faults.length < namedFaults) found.faults.push({ line, reason: messageOf(error) });
    }
  }
  return found;
}

/** The vectors of a file that was looked through. */
export async function* vectorsIn(path: string, shape: IndexShape): AsyncGenerator<WholeVector> {
  for await (const { text } of linesWithVectors(path)) yield readVectorLine(text, shape);
}

async function* linesWithVectors(path: string) {
  let line = 0;
  for await (const text of readLines(path)) {
    line++;
    // Some programs put a mark before the first line.
    const vector = line === 1 ? text.replace(/^\uFEFF/, '') : text;
    if (vector.trim()) yield { line, text: vector };
  }
}
