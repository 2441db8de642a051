import { createReadStream } from 'node:fs';
import { pipeline } from 'node:stream';
import { createGunzip } from 'node:zlib';
import { linesOf } from '../../disk/readLines.ts';

/** The lines of a CSV report, which may be compressed. Line breaks in keys are encoded, so no cell spans two lines. */
export async function* readCsvLines(path: string): AsyncGenerator<string[]> {
  const file = createReadStream(path);
  // Whoever reads it hears of an error.
  const text = path.endsWith('.gz') ? pipeline(file, createGunzip(), () => {}) : file;
  for await (const lines of linesOf(text.setEncoding('utf8') as AsyncIterable<string>))
    yield lines.map((line) => (line.endsWith('\r') ? line.slice(0, -1) : line)).filter(Boolean);
}

/** The cells of a line. A quote inside a quoted cell is written twice. */
export function parseInventoryCsvRecord(line: string): string[] {
  const cells: string[] = [];
  let cell = '';
  let at = 0;
  for (;;) {
    if (!cell && line[at] === '"') {
      let end = line.indexOf('"', at + 1);
      while (end >= 0 && line[end + 1] === '"') {
        cell += line.slice(at + 1, end + 1);
        at = end + 1;
        end = line.indexOf('"', at + 1);
      }
      if (end < 0) end = line.length;
      cell += line.slice(at + 1, end);
      at = end + 1;
    }
    const comma = line.indexOf(',', at);
    cells.push(cell + line.slice(at, comma < 0 ? undefined : comma));
    if (comma < 0) return cells;
    cell = '';
    at = comma + 1;
  }
}
