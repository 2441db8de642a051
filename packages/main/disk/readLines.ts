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
  const text = file.createReadStream({ encoding: 'utf8', start, end: end - 1 });
  for await (const lines of linesOf(text)) yield* lines;
}

/** The lines of a text that comes in pieces, as many at once as come together. */
export async function* linesOf(text: AsyncIterable<string>): AsyncGenerator<string[]> {
  let rest = '';
  for await (const chunk of text) {
    const [first, ...lines] = chunk.split('\n');
    // A long line is not searched again with each of its chunks.
    rest += first;
    if (lines.length === 0) continue;
    const whole = [rest, ...lines];
    rest = whole.pop()!;
    yield whole;
  }
  if (rest) yield [rest];
}
