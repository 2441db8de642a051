/*
 * Writes session records to a temporary folder, damages or blocks them as a crash or a bad disk
 * would, and reads them back. Each test has a user data folder of its own, so records cannot leak
 * between them. The helper reads as the program does at its start, with one id counted as running,
 * and turns sets and maps into arrays that can be compared.
 */
import { appendFileSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { readSessionRecords, SessionRecord } from './sessionRecord.ts';

let userData: string;
beforeEach(() => {
  userData = mkdtempSync(join(tmpdir(), 'corvane-record-'));
});
afterEach(() => rmSync(userData, { recursive: true }));

const order = {
  bucketName: 'photos',
  s3BasePrefix: 'in/',
  items: [{ name: 'a', path: '/home/a' }],
  region: 'us-east-1',
  owner: { identity: 'ada', endpoint: 'aws', profileName: null },
  startedAt: '2026-01-01T00:00:00.000Z',
};
const read = async () => {
  const records = await readSessionRecords(userData, (id) => id === 'running');
  return records.map(({ id, order, done, replaced, isDecided }) => ({
    id,
    order,
    done: [...done],
    replaced: [...replaced],
    isDecided,
  }));
};

it('knows after a crash what was to be done, what is done, and what may be replaced', async () => {
  const path = join(userData, 'upload-sessions', 'one.jsonl');
  const record = new SessionRecord(userData, order, 'one');
  await record.store();
  expect(await read()).toEqual([{ id: 'one', order, done: [], replaced: [], isDecided: false }]);
  await record.decide({ replaced: new Map([['in/old', '"1"']]), kept: new Map([['in/kept', '"2"']]) });
  // The key holds a line break, which JSON escapes, so it cannot split the record's line.
  record.settle('in/1\n"2"');
  await record.close();
  // Half a line stays at the end. What is added next begins with a line break, so 'in/3' survives.
  appendFileSync(path, '\n{"done":"in/cut o');
  const [again] = await readSessionRecords(userData, () => false);
  again!.settle('in/3');
  await again!.close();
  const running = new SessionRecord(userData, order, 'running');
  await running.store();
  await running.close();
  // The power went before its first line was written.
  writeFileSync(join(userData, 'upload-sessions', 'damaged.jsonl'), '{"bucket');
  // The kept key comes first, as deciding notes it as done.
  expect(await read()).toEqual([
    {
      id: 'one',
      order,
      done: ['in/kept', 'in/1\n"2"', 'in/3'],
      replaced: [['in/old', '"1"']],
      isDecided: true,
    },
  ]);

  // Removing closes the record, so the late key cannot create its file anew.
  await again!.remove();
  again!.settle('in/late');
  expect(readdirSync(join(userData, 'upload-sessions'))).toEqual(['running.jsonl']);
});

it('leaves nothing behind where its order cannot be kept', async () => {
  const complain = vi.spyOn(console, 'error').mockImplementation(() => {});
  writeFileSync(join(userData, 'upload-sessions'), 'not a folder');
  const record = new SessionRecord(userData, order);
  await record.store();
  await record.decide({ replaced: new Map(), kept: new Map() });
  record.settle('in/1');
  // The failed store closes the record, so the later calls try no writing.
  expect(complain).toHaveBeenCalledOnce();
});
