import { randomBytes } from 'node:crypto';
import { type FileHandle, open, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { flushFolder } from '@corvane/shell/storage/replaceFile.ts';
import { inLanes } from '../../../async/inLanes.ts';
import { renamePatiently } from '../../../disk/renamePatiently.ts';
import type { Transfer } from './importVectors.ts';
import { readVectorPage } from './vectorPages.ts';

/** AWS ends a page at 1 MB, however many vectors are asked for. So several parts of the index are read side by side. */
const segmentCount = 12;

/** Writes all vectors of an index into a file, one on each line. What was there before stays until the new file is whole. */
export async function exportVectors(
  path: string,
  transfer: Omit<Transfer, 'shape'>,
): Promise<{ vectorCount: number; bytes: number }> {
  const temporary = `${path}.${randomBytes(6).toString('hex')}.tmp`;
  try {
    const outcome = await writeVectors(temporary, transfer);
    await renamePatiently(temporary, path);
    await flushFolder(dirname(path));
    return outcome;
  } catch (error) {
    await rm(temporary, { force: true });
    throw error;
  }
}

async function writeVectors(path: string, { ask, index, signal, onProgress }: Omit<Transfer, 'shape'>) {
  await using file = await open(path, 'wx', 0o600);
  const write = inOrder(file);
  const outcome = { vectorCount: 0, bytes: 0 };
  await inLanes(segmentCount, Array(segmentCount).keys(), async (segmentIndex) => {
    let nextToken: string | undefined;
    const tokens = new Set<string>();
    do {
      signal.throwIfAborted();
      const place = { segmentCount, segmentIndex, nextToken };
      const page = await ask((client) => readVectorPage(client, index, place, signal));
      outcome.bytes += await write([...page.lines, ''].join('\n'));
      outcome.vectorCount += page.lines.length;
      onProgress(outcome.vectorCount);
      nextToken = page.nextToken;
      if (nextToken && tokens.has(nextToken))
        throw new Error('S3 Vectors returned a repeated pagination token');
      if (nextToken) tokens.add(nextToken);
    } while (nextToken);
  });
  await file.sync();
  return outcome;
}

/** Writes one text behind the other, whoever brings them. Each character is a byte; answers how many there were. */
function inOrder(file: FileHandle): (text: string) => Promise<number> {
  let last: Promise<unknown> = Promise.resolve();
  return async (text) => {
    const bytes = Buffer.from(text, 'latin1');
    const written = last.then(() => file.appendFile(bytes));
    last = written;
    await written;
    return bytes.length;
  };
}
