/*
 * Kills a child process amid its saves and removals, then reads the record file back and compares
 * it with the last number the child reported. The file passes from round to round, and each child
 * counts on from the highest number it finds.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { countUntilKilled } from '../../../test/support/countUntilKilled.ts';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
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
  const path = join(temporaryFolder(), 'numbers.ndjson');
  let hits = 0;
  for (let round = 0; round < 50 && hits < 3; round++) {
    const last = await countUntilKilled(program, path);
    // Early on there are fewer than ten numbers: upTo(3, 10) runs from -6 to 3 and keeps 1, 2, 3.
    const upTo = (end: number, count: number) =>
      Array.from({ length: count }, (_, index) => end - count + 1 + index).filter((id) => id > 0);
    // With 12 as the last number, 3 to 12 passes, 3 to 13 if 3 was not yet removed, and 4 to 13.
    const ids = new RecordFile<{ id: number }>(path).list().map(({ id }) => id);
    // The next number may have been saved already, and the one that it replaces removed.
    expect([upTo(last, 10), upTo(last + 1, 11), upTo(last + 1, 10)]).toContainEqual(
      ids.filter((id) => id > 0),
    );
    // The temporary file is still there when the kill came before its renaming.
    if (existsSync(`${path}.tmp`)) hits++;
  }
  // Fifty rounds with fewer such kills would leave the rewrite barely tested, so they fail.
  expect(hits, 'kills while the file was written anew').toBe(3);
});
