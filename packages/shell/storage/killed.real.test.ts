import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { expect, it, onTestFinished } from 'vitest';
import { RecordFile } from './recordFile.ts';

/** Counts up until it is killed: there are records of the last ten numbers, and a long one. */
const program = `
  import { writeSync } from 'node:fs';
  import { RecordFile } from ${JSON.stringify(import.meta.resolve('./recordFile.ts'))};
  // Without rests the file is written anew most of the time.
  const { setTimeout } = globalThis;
  globalThis.setTimeout = (work) => setTimeout(work, 0);
  const records = new RecordFile(process.argv[1]);
  const long = 'x'.repeat(400_000);
  for (let number = Math.max(0, ...records.list().map(({ id }) => id)) + 1; ; number++) {
    records.save([{ id: number }, { id: 0, long }]);
    records.remove(records.ids().filter((id) => id > 0 && id <= number - 10));
    writeSync(1, number + '\\n');
    await new Promise(setImmediate);
  }
`;

it('loses no record that was saved, and brings none back, when the process is killed in the middle', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'records-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const path = join(folder, 'numbers.ndjson');
  let hits = 0;
  for (let round = 0; round < 50 && hits < 3; round++) {
    const child = spawn(process.execPath, ['--input-type=module', '-e', program, path], {
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    const closed = once(child, 'close');
    let printed = '';
    child.stdout.on('data', (chunk) => {
      printed += chunk;
    });
    await once(child.stdout, 'data');
    await setTimeout(Math.random() * 100);
    child.kill('SIGKILL');
    expect(await closed).toEqual([null, 'SIGKILL']);

    const last = Number(printed.trimEnd().split('\n').at(-1));
    const upTo = (end: number, count: number) =>
      Array.from({ length: count }, (_, index) => end - count + 1 + index).filter((id) => id > 0);
    const ids = new RecordFile<{ id: number }>(path).list().map(({ id }) => id);
    // The next number may have been saved already, and the one that it replaces removed.
    expect([upTo(last, 10), upTo(last + 1, 11), upTo(last + 1, 10)]).toContainEqual(
      ids.filter((id) => id > 0),
    );
    if (existsSync(`${path}.tmp`)) hits++;
  }
  expect(hits, 'kills while the file was written anew').toBe(3);
});
