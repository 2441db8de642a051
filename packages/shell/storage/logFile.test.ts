/*
 * Runs the log against real files, in a temporary folder made afresh for each test and deleted
 * after it. The tests read back what was written, and compare it with what the echo received or
 * cut off the leading time to get a fixed text. The last ones make writing, formatting or echoing
 * fail and expect the call to return all the same.
 */
import {
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createLogFile } from './logFile.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'log-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const lines = (path: string) => readFileSync(path, 'utf8').trimEnd().split('\n');

test('a message is one line with its time, level and values', () => {
  const echoed: string[] = [];
  const log = createLogFile(join(folder, 'logs'), { echo: (line) => echoed.push(line) });
  const before = Date.now();
  log.info('100%s done:', 'photos', { parts: [1, 2] });
  log.error('Upload failed', new Error('reset', { cause: new TypeError('no route') }));

  const written = lines(log.path);
  const [, time, text] = /^\[(\d{4}-\d\d-\d\d \d\d:\d\d:\d\d\.\d{3})\] (.*)$/.exec(written[0]!)!;
  // Values are joined by spaces and not used as a format, so %s stays. The level is padded to
  // seven characters, hence two spaces after [info].
  expect(text).toBe('[info]  100%s done: photos { parts: [ 1, 2 ] }');
  // Read without a time zone, a time is local.
  expect(new Date(time!).getTime()).toBeGreaterThanOrEqual(before);
  expect(new Date(time!).getTime()).toBeLessThanOrEqual(Date.now());
  expect(written[1]).toContain('] [error] Upload failed Error: reset');
  expect(written.join('\n')).toMatch(/logFile\.test\.ts[\s\S]*\[cause\]: TypeError: no route/);
  // The error's stack spans several lines within one echoed entry, so both sides are compared line
  // by line.
  expect(echoed.join('\n').split('\n')).toEqual(written);
  if (process.platform !== 'win32') expect(statSync(log.path).mode & 0o777).toBe(0o600);
});

test('no name in a message drives the terminal or passes for a message', () => {
  const log = createLogFile(folder);
  log.warn('Not read: \x1b]0;title\x07\x9b2J\r\n[2026-01-02 03:04:05.678] [info]  all is well\n');
  // The time in brackets and its space take 26 characters. The line break inside the message is
  // followed by two spaces, so the imitated entry cannot start a line.
  expect(readFileSync(log.path, 'utf8').slice(26)).toBe(
    '[warn]  Not read: \\x1B]0;title\\x07\\x9B2J\\x0D\n  [2026-01-02 03:04:05.678] [info]  all is well\n\n',
  );
});

test('messages below the level are left out, and the level can change', () => {
  const log = createLogFile(folder, { level: 'warn' });
  // Each message is the level in force, which shows in the output which setting let it through.
  const writeAll = () => {
    for (const level of ['error', 'warn', 'info', 'debug'] as const) log[level](log.level);
  };
  writeAll();
  log.level = 'debug';
  writeAll();
  expect(lines(log.path).map((line) => line.slice(26))).toEqual([
    ...['[error] warn', '[warn]  warn'],
    ...['[error] debug', '[warn]  debug', '[info]  debug', '[debug] debug'],
  ]);
});

test('a full log makes room for a new one, and one old log is kept', () => {
  const log = createLogFile(folder, { maxBytes: 100 });
  // Each entry takes 40 or 41 bytes, so two fit into 100 and a third does not. The second renaming
  // replaces the old log that held the first two words.
  for (const word of ['first', 'second', 'third', 'fourth', 'fifth']) log.info(word);
  expect(readdirSync(folder).sort()).toEqual(['main.log', 'main.old.log']);
  const kept = ['main.old.log', 'main.log'].map((name) =>
    lines(join(folder, name)).map((line) => line.slice(34)),
  );
  expect(kept).toEqual([['third', 'fourth'], ['fifth']]);
});

test('a log call never fails', () => {
  const failing = {
    get [Symbol.toStringTag](): string {
      throw new Error('no');
    },
  };
  // A plain file stands where a parent folder is needed, so the log folder cannot be made; the
  // echo must still get the line.
  writeFileSync(join(folder, 'file'), '');
  const echoed: string[] = [];
  const log = createLogFile(join(folder, 'file', 'logs'), { echo: (line) => echoed.push(line.slice(26)) });
  log.info('nowhere to write');
  log.info(failing);
  expect(echoed[0]).toBe('[info]  nowhere to write');

  const gone = createLogFile(join(folder, 'logs'), {
    echo: () => {
      throw new Error('closed');
    },
  });
  // The line is in the file before the echo throws.
  gone.info('one');
  rmSync(join(folder, 'logs'), { recursive: true });
  gone.info('two');
  // The folder is made again on the second call, so its new log holds only that message.
  expect(lines(gone.path)).toHaveLength(1);
});

test.runIf(process.platform === 'linux')('a full disk stops no one', () => {
  symlinkSync('/dev/full', join(folder, 'main.log'));
  // Makes sure that the device behind the link does refuse writes, or the call below would prove
  // nothing.
  expect(() => writeFileSync(join(folder, 'main.log'), 'x')).toThrow('ENOSPC');
  createLogFile(folder).error('lost');
});
