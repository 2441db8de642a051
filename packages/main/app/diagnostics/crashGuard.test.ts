/*
 * Drives the guard with plain event emitters, a clock that the test moves and a dialog that
 * answers by itself. A test emits what the process, the shell or a window would, then reads the
 * kept errors, the log lines, the boxes and the exit codes. The guard is shared by the whole
 * module, so a test that needs a second one must uninstall the first. Boxes are answered
 * asynchronously, which is why many tests wait one turn before they look.
 */
import { EventEmitter } from 'node:events';
import { setImmediate as turn } from 'node:timers/promises';
import type { Shell } from '@corvane/shell';
import { afterEach, expect, it } from 'vitest';
import { formatCapturedErrors } from './capturedErrors.ts';
import { type CrashGuardOptions, getCrashGuard, installCrashGuard } from './crashGuard.ts';

// A guard left behind would be handed to the next test, still bound to the old emitters.
afterEach(() => getCrashGuard()?.uninstall());

type MessageBox = Parameters<Shell['dialogs']['showMessageBox']>[0];

/** A guard over emitters that stand for the process and the shell; `answers` are the buttons that the user presses. */
function guarded(options: Partial<CrashGuardOptions> = {}, answers: number[] = []) {
  const [program, app, windows] = [new EventEmitter(), new EventEmitter(), new EventEmitter()];
  const logged: string[] = [];
  const boxes: MessageBox[] = [];
  const exits: number[] = [];
  // The time sits in a record so that a test can move it after the guard has been made.
  const clock = { now: Date.UTC(2026, 0, 2, 3, 4, 5, 678) };
  const guard = installCrashGuard({
    process: program as unknown as NodeJS.Process,
    app: Object.assign(app, { exit: (code: number) => exits.push(code) }) as unknown as Shell['app'],
    windows: windows as unknown as Shell['windows'],
    homeDir: '/home/maria',
    now: () => clock.now,
    log: { error: (...line) => logged.push(line.join(' ')), warn: (...line) => logged.push(line.join(' ')) },
    dialog: {
      // Without a prepared answer button 1 is pressed, which is “Continue” in the error box. The
      // answers are used up in order across all boxes of a guard.
      async showMessageBox(box) {
        boxes.push(box);
        return { response: answers.shift() ?? 1 };
      },
    },
    ...options,
  });
  return { guard, program, app, windows, logged, boxes, exits, clock };
}

/**
 * JSON.stringify throws on a record that holds itself, so this one needs another way to become a
 * text.
 */
const circular: { self?: unknown } = {};
circular.self = circular;

// The last two cases go down step by step: the circular record has no JSON but still a plain text
// form, while the one without a prototype has no toString either, which leaves the fixed text.
it.each([
  ['a text', 'no disk', 'no disk'],
  ['nothing', undefined, 'undefined'],
  ['a record with a message', { message: 'refused', code: 5 }, 'refused'],
  ['a record without one', { code: 5, password: 'hunter2' }, '{"code":5,"password":"[redacted]"}'],
  ['a record that holds itself', circular, '[object Object]'],
  ['what has no text at all', Object.assign(Object.create(null), { self: circular }), 'Unknown error'],
])('keeps a rejection with %s, and shows nothing', async (_name, reason, message) => {
  const { guard, program, boxes } = guarded();
  program.emit('unhandledRejection', reason);
  await turn();
  expect(guard.buffer.list()).toEqual([
    { timestamp: '2026-01-02T03:04:05.678Z', source: 'main', kind: 'unhandledRejection', message },
  ]);
  // The guard has a dialog here, so the missing box shows that rejections are only recorded.
  expect(boxes).toEqual([]);
});

it('keeps what the windows tell of pages and processes', () => {
  const { guard, windows } = guarded();
  const window = new EventEmitter();
  // The guard begins to listen to a window when it is told of the opening, so this has to come
  // before the crash.
  windows.emit('opened', window);
  window.emit('crashed', { reason: 'oom', exitCode: 9 });
  // Missing details are written as “unknown” and “?”.
  window.emit('crashed', {});
  window.emit('unresponsive');
  windows.emit('process-gone', { type: 'GPU' });
  // Only the type “GPU” gets a source of its own; other helpers are counted to the main process.
  windows.emit('process-gone', { type: 'Browser', reason: 'exited', exitCode: 139 });
  expect(guard.buffer.list().map(({ source, kind, message }) => `${source}/${kind} ${message}`)).toEqual([
    'renderer/render-process-gone Renderer process gone: oom (exit code 9)',
    'renderer/render-process-gone Renderer process gone: unknown (exit code ?)',
    'renderer/unresponsive Renderer stopped responding',
    'gpu/child-process-gone GPU process gone: unknown (exit code ?)',
    'main/child-process-gone Browser process gone: exited (exit code 139)',
  ]);
});

it('keeps the last 50 errors, and logs 20 in ten seconds', () => {
  const { guard, logged, clock } = guarded();
  // All 51 come at the same moment: the buffer drops “fault 1”, the log takes 20, and 51 − 20 = 31
  // are counted as suppressed.
  for (let i = 1; i <= 51; i++) guard.record('main', 'uncaughtException', `fault ${i}`);
  expect([guard.buffer.size, guard.buffer.list()[0]?.message]).toEqual([50, 'fault 2']);
  expect([logged.length, guard.suppressedLogCount()]).toEqual([20, 31]);
  // One full period later the log takes errors again.
  clock.now += 10_000;
  guard.record('main', 'uncaughtException', 'later', 'later\nat once');
  expect(logged.at(-1)).toBe('[CrashGuard] main/uncaughtException: later\nlater\nat once');
});

it('cuts a long message before a key in it, not through it', () => {
  const { guard } = guarded();
  // The 1990 pairs before it fill 3980 characters, so this key of 40 lies across the limit of
  // 4000. A plain cut would leave its first half in the message.
  const key = 'wJalrXUtnFEMI/K7MDENG/bPxRfiCYEXAMPLEKEY';
  const { message } = guard.record(
    'main',
    'uncaughtException',
    `${'x '.repeat(1990)}${key} ${'y '.repeat(3000)}`,
  );
  expect(message.length).toBeLessThanOrEqual(4_000);
  expect(message).not.toContain(key.slice(0, 10));
});

it('shows one box for all uncaught exceptions, also when their listener fails', async () => {
  const heard: string[] = [];
  // The listener throws each time, which must keep neither the box nor the next error from coming.
  const onFatal = ({ message }: { message: string }) => {
    heard.push(message);
    throw new Error('also broken');
  };
  const { guard, program, boxes } = guarded({ onFatal });
  program.emit('uncaughtException', new RangeError('first in /home/maria/x'));
  program.emit('uncaughtException', new Error('second'));
  await turn();
  // The listener hears of both errors, although there is one box, and gets them already redacted.
  expect(heard).toEqual(['RangeError: first in [path]', 'Error: second']);
  expect([boxes.length, guard.dialogShown()]).toEqual([1, true]);
  // The cancel button is “Continue”, so closing the box does not end the program.
  expect(boxes[0]).toMatchObject({
    type: 'error',
    buttons: ['Copy diagnostics', 'Continue', 'Quit'],
    cancelId: 1,
  });
  expect(boxes[0]?.detail).toMatch(/^RangeError: first in \[path\]\n\nCopy diagnostics puts/);
});

it('copies a report of its own until there is a whole one', async () => {
  const copied: string[] = [];
  const copyText = async (text: string) => void copied.push(text);
  // Presses “Copy diagnostics” in the first box; the box that follows gets the default answer.
  const early = guarded({ copyText }, [0]);
  early.program.emit('uncaughtException', 'early');
  await turn();
  expect(copied).toEqual([
    `Corvane diagnostics (partial — captured before startup finished)\n\nRecent errors:\n${formatCapturedErrors(early.guard.buffer.list())}`,
  ]);
  expect(early.boxes[1]).toMatchObject({ type: 'info', title: 'Diagnostics copied' });
  // Without this the next call would return the early guard, and nothing would listen to the new
  // emitters.
  early.guard.uninstall();

  const later = guarded({ copyText }, [0]);
  // The provider's text holds an address on purpose: the guard redacts again whatever the provider
  // hands over.
  later.guard.setDiagnosticsProvider(async () => 'all about user@example.com');
  later.program.emit('uncaughtException', 'later');
  await turn();
  expect(copied[1]).toBe('all about [redacted-email]');
});

it('says why a report could not be copied', async () => {
  const copyText = () => Promise.reject(new Error('Invalid clipboard text'));
  const { program, boxes, logged } = guarded({ copyText }, [0]);
  program.emit('uncaughtException', 'fault');
  await turn();
  expect(boxes[1]).toMatchObject({ type: 'warning', title: "Couldn't copy diagnostics" });
  expect(boxes[1]?.detail).toMatch(/^Error: Invalid clipboard text\n\nYou can also copy them later/);
  // Errors and warnings go to one list here, so the last line is the warning about the copy.
  expect(logged.at(-1)).toBe('[CrashGuard] Could not copy diagnostics Error: Invalid clipboard text');
});

it('quits at once when told so, and opens no box when the program ends already', async () => {
  // Button 2 is “Quit”, which exits with code 1.
  const { program, exits } = guarded({}, [2]);
  program.emit('uncaughtException', 'fault');
  await turn();
  expect(exits).toEqual([1]);
  getCrashGuard()?.uninstall();

  const ending = guarded();
  // From this event on errors are still kept, but no box is opened.
  ending.app.emit('last-moment');
  ending.program.emit('uncaughtException', 'fault');
  expect([ending.guard.buffer.size, ending.boxes.length]).toEqual([1, 0]);
});

it('is installed once, until it is taken away', () => {
  const { guard, program } = guarded();
  // The second call makes new emitters and options, but the guard that is already there comes back
  // and ignores them.
  expect(guarded().guard).toBe(guard);
  guard.uninstall();
  expect(getCrashGuard()).toBeUndefined();
  // No listener is left on the process, so a later guard does not record the same error twice.
  expect(program.eventNames()).toEqual([]);
});
