/** Texts, and where objects begin and end. */
const parts = /"[^"\\]*(?:\\.[^"\\]*)*"|[{}]/g;

/**
 * Takes a page of vectors apart as S3 Vectors has written it: each vector with all digits of its numbers, on a line. To read the
 * numbers and write them again would take several times as long, while nothing else has a turn.
 */
export function splitPage(page: string): { lines: string[]; nextToken: string | undefined } {
  const lines: string[] = [];
  let depth = 0;
  let [start, first, last] = [0, 0, 0];
  for (const { 0: part, index } of page.matchAll(parts)) {
    if (part === '{' && ++depth === 2) {
      start = index;
      first ||= index;
    } else if (part === '}' && depth-- === 2) {
      last = index + 1;
      // Between its parts, line breaks say nothing; in texts there are none.
      lines.push(page.slice(start, last).replace(/[\r\n]+/g, ''));
    }
  }
  const { nextToken } = JSON.parse(page.slice(0, first) + page.slice(last)) as { nextToken?: string };
  return { lines, nextToken };
}
