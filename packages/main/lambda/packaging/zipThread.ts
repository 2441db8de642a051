import { closeSync, openSync, readdirSync, readSync, statSync } from 'node:fs';
import { join, relative, sep } from 'node:path';
import { workerData } from 'node:worker_threads';
import { ZipWriter } from '../../disk/zip/zipWriter.ts';

// Packs a folder and ends. Links are left out: npm only makes them to programs for its own scripts.

const { folder, archive }: { folder: string; archive: string } = workerData;
const entries = readdirSync(folder, { recursive: true, withFileTypes: true });
const paths = entries.filter((entry) => entry.isFile()).map(({ parentPath, name }) => join(parentPath, name));
using zip = new ZipWriter(archive, { level: 9 });
for (const path of paths.sort()) {
  const { size, mode } = statSync(path);
  const name = relative(folder, path).replaceAll(sep, '/');
  zip.add(path, name, size, (mode & 0o100) !== 0 || beginsAsProgram(path));
}
zip.finish();

/** Windows does not know which files are programs for Linux. */
function beginsAsProgram(path: string): boolean {
  const file = openSync(path, 'r');
  try {
    const start = Buffer.alloc(4);
    readSync(file, start);
    return start.equals(Buffer.from('\x7fELF')) || start.toString('latin1', 0, 2) === '#!';
  } finally {
    closeSync(file);
  }
}
