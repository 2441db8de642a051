import { open } from 'node:fs/promises';

/**
 * The lines of a file, which is never held as one text. What follows the last line's end is a line, too. `start` and `end` are
 * where in the file, in bytes, the first line begins and the last one ends.
 */
export async function* readLines(
  path: string,
  { start = 0, end = Number.POSITIVE_INFINITY } = {},
): AsyncGenerator<string> {
  if (start === end) return;
  // Whoever stops early may want to remove it, which Windows puts off until it is closed.
  await using file = await open(path);
  let rest = '';
  for await (const chunk of file.createReadStream({ encoding: 'utf8', start, end: end - 1 })) {
    const [first, ...lines] = chunk.split('\n');
    // A long line is not searched again with each of its chunks.
    rest += first;
    if (lines.length === 0) continue;
    yield rest;
    rest = lines.pop()!;
    yield* lines;
  }
  if (rest) yield rest;
}
