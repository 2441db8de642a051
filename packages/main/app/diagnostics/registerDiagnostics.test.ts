import { EventEmitter } from 'node:events';
import { chmodSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import { CrashGuard } from './crashGuard.ts';
import { type DiagnosticsOptions, registerDiagnosticsIPCHandlers } from './registerDiagnostics.ts';

const folder = mkdtempSync(join(tmpdir(), 'corvane-diagnostics-'));
const logFile = join(folder, 'main.log');
afterAll(() => rmSync(folder, { recursive: true }));
// One line ends in CRLF and one in LF, so the tail has to split at both. The rewrite also undoes
// the long logs that a test leaves behind.
beforeEach(() => writeFileSync(logFile, 'started\r\nready\n'));

/** The requests over a real log file; `path` is where the user saves, if anywhere. */
function diagnostics({ path, ...options }: { path?: string } & Partial<DiagnosticsOptions> = {}) {
  const requests = new RequestRegistry();
  const warnings: unknown[][] = [];
  const log = { path: logFile, error: () => {}, warn: (...line: unknown[]) => warnings.push(line) };
  const proposed: unknown[] = [];
  const crashGuard = new CrashGuard({ log, process: new EventEmitter() as NodeJS.Process });
  registerDiagnosticsIPCHandlers({
    shell: {
      version: '2.6.0',
      packaged: true,
      requests,
      windows: { versions: async () => undefined },
      log,
      dialogs: {
        async showSaveDialog(dialog: unknown) {
          // Keeps the options of each save dialog, so that a test can check the proposed file
          // name.
          proposed.push(dialog);
          return path ? { canceled: false, path } : { canceled: true };
        },
      },
    } as unknown as DiagnosticsOptions['shell'],
    crashGuard,
    getSession: () => ({ authMode: null, compatibleEndpoint: false }),
    getProfileCount: () => 3,
    getMainWindow: () => null,
    getCustomEndpoints: () => [],
    ...options,
  });
  // Sends a request as a page would, by its channel, so that the registered handler answers it.
  const ask = (channel: string, input?: unknown) =>
    requests.answer({ channel, page: {} as never, frame: null }, input);
  return { ask, crashGuard, warnings, proposed };
}

it('takes reports of the interface, up to thirty a minute', async () => {
  const { ask, crashGuard } = diagnostics();
  const report = (input: unknown) => ask('diagnostics:reportRendererError', input);
  // These three reports fail the input check, which comes before the rate limit. They use up none
  // of the thirty places, so all thirty good reports below still pass.
  expect(await report('fault')).toEqual({ success: false, error: 'Invalid error report' });
  expect(await report({ kind: 'error' })).toEqual({ success: false, error: 'Invalid error report kind' });
  const empty = { kind: 'boundary', message: '' };
  expect(await report(empty)).toEqual({ success: false, error: 'Error report needs a message' });

  const fault = { kind: 'boundary', message: 'fault', stack: 'at draw', componentStack: '\n    at List' };
  for (let i = 0; i < 30; i++) expect(await report(fault)).toEqual({ success: true });
  expect(await report(fault)).toEqual({ success: false, error: 'Too many error reports; dropped' });
  // The thirty-first report was refused before it was recorded.
  expect(crashGuard.buffer.size).toBe(30);
  expect(crashGuard.buffer.list()[0]).toMatchObject({
    source: 'renderer',
    kind: 'boundary',
    message: 'fault',
    stack: 'at draw\nComponent stack:\n    at List',
  });
});

it('writes the text with the window’s well-formed flags', async () => {
  const { ask } = diagnostics({
    // A count that cannot be read must not cost the user the whole report; it appears as -1.
    getProfileCount: () => {
      throw new Error('damaged file');
    },
  });
  // Mixes flags that should be dropped (a name of 41 characters, null, NaN) with one overlong text
  // and more numbers than the report takes.
  const flags = {
    ['x'.repeat(41)]: true,
    missing: null,
    notANumber: Number.NaN,
    long: 'word '.repeat(20),
    ...Object.fromEntries(Array.from({ length: 30 }, (_, i) => [`flag-${i}`, i])),
  };
  const { bundle } = (await ask('diagnostics:bundle', { flags })) as { bundle: string };
  expect(bundle).toContain('Saved profiles: -1');
  expect(bundle).toContain('Log tail (last 2 lines):\nstarted\nready\n');
  // Cuts out the part between two headings and drops its own heading, which leaves one line for
  // each flag.
  const written = bundle
    .slice(bundle.indexOf('Feature'), bundle.indexOf('Recent'))
    .trim()
    .split('\n')
    .slice(1);
  expect(written).toHaveLength(24);
  // The 100 characters are cut to 16 times `word `, which is 80. The closing space is missing
  // because this is the last line of the trimmed part.
  expect(written.at(-1)).toBe(`  long: ${'word '.repeat(16).trim()}`);
  expect(await ask('diagnostics:bundle', 'no record')).toMatchObject({ success: true });
});

it('reads only the end of a long log, whose first line may have lost the name of a secret', async () => {
  // Each long line has 100,010 bytes and the file 900,095. The last 524,288 bytes hold `last`,
  // five whole lines and a piece of a sixth, which makes the seven lines expected below.
  writeFileSync(logFile, `${`password=${'hunter2 '.repeat(12_500)}\n`.repeat(9)}last\n`);
  const { ask } = diagnostics();
  const { bundle } = (await ask('diagnostics:bundle')) as { bundle: string };
  expect(bundle).toContain('Log tail (last 7 lines):\n… [partial line omitted]\npassword=[redacted]');
  // At 600,000 bytes this file too is read only in part, but the mark for the partial line is
  // gone: it stands first, and only the last 200 lines are kept.
  writeFileSync(logFile, 'x\n'.repeat(300_000));
  expect(await ask('diagnostics:bundle')).toMatchObject({
    bundle: expect.stringContaining(`Log tail (last 200 lines):\n${'x\n'.repeat(200)}\n`),
  });
});

it('saves what was previewed, redacted again, for nobody else to read', async () => {
  const path = join(folder, 'saved.txt');
  // The old file is longer than the new text and readable by others, so leftover content or an
  // unchanged mode would show.
  writeFileSync(path, 'a much longer text that was there before');
  chmodSync(path, 0o644);
  // Half past eleven at night, five hours behind UTC, is already 04:30 on New Year's Day in UTC,
  // the date the file name uses. Only `Date` is faked, so real timers go on working for the file
  // operations.
  vi.useFakeTimers({ now: new Date('2026-12-31T23:30:00-05:00'), toFake: ['Date'] });
  const { ask, proposed } = diagnostics({ path });
  const reply = await ask('diagnostics:exportBundle', { bundle: 'grüße from user@example.com' });
  vi.useRealTimers();
  const text = 'grüße from [redacted-email]';
  // The size counts bytes, not characters: 27 characters make 29 bytes, as `ü` and `ß` take two
  // each.
  expect(reply).toEqual({ success: true, filePath: path, bytes: Buffer.byteLength(text) });
  expect(readFileSync(path, 'utf8')).toBe(text);
  expect(statSync(path).mode & 0o777).toBe(0o600);
  expect(proposed).toMatchObject([{ defaultPath: 'corvane-diagnostics-2027-01-01.txt' }]);

  // One character above the limit for a previewed text, so it is ignored and a freshly built
  // report is saved instead.
  await ask('diagnostics:exportBundle', { bundle: 'x'.repeat(2 ** 21 + 1) });
  expect(readFileSync(path, 'utf8')).toMatch(/^Corvane diagnostics\n/);
});

it('tells a cancelled save from a failed one', async () => {
  expect(await diagnostics().ask('diagnostics:exportBundle')).toEqual({ success: false, canceled: true });
  // The folder does not exist, so writing fails. The cause goes to the log, while the window gets
  // only a fixed sentence.
  const { ask, warnings } = diagnostics({ path: join(folder, 'missing', 'saved.txt') });
  expect(await ask('diagnostics:exportBundle')).toEqual({
    success: false,
    error: 'Could not save diagnostics',
  });
  expect(warnings).toEqual([['[diagnostics] Could not save bundle', expect.stringContaining('ENOENT')]]);
});
