/*
 * Runs the instance lock with real processes, real sockets and a fresh temporary folder for each
 * test. `launch` starts a Node.js child that competes for the folder's lock, prints its answer and
 * then, if it is the first, a JSON line for each launch handed to it. `acquire` competes from the
 * test process itself. Children are killed before their folder is removed.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { acquireInstanceLock } from './instanceLock.ts';
import type { OnLaunch } from './launchHandOver.ts';

let folder: string;
const launched: ChildProcess[] = [];
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'instance-'));
});
afterEach(async () => {
  // `splice(0)` empties the list for the next test. `kill` returns false for a child that has
  // already ended, and waiting for the exit of that one would never finish.
  for (const child of launched.splice(0)) if (child.kill('SIGKILL')) await once(child, 'exit');
  rmSync(folder, { recursive: true, force: true });
});

/** Launches the program once more. It says "first" or "second", and the first one each launch it is given. */
function launch(name: string) {
  // With `--eval` there is no script path in `process.argv`, so `argv[1]` is the folder and
  // `argv.slice(2)` is `[name]`.
  const script = `
    import { acquireInstanceLock } from ${JSON.stringify(import.meta.resolve('./instanceLock.ts'))};
    const start = async () => {
      const lock = await acquireInstanceLock(process.argv[1], {
        args: process.argv.slice(2),
        cwd: process.cwd(),
        onSecondLaunch: (args, cwd) => console.log(JSON.stringify([args, cwd])),
      });
      return lock.first ? 'first' : 'second';
    };
    const answer = await start();
    // The lock must hold although nothing refers to it any more.
    globalThis.gc();
    console.log(answer);
    if (answer === 'first') setInterval(() => {}, 1000);`;
  const node = ['--expose-gc', '--input-type=module', '--eval', script];
  const child = spawn(process.execPath, [...node, folder, name], {
    cwd: folder,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  launched.push(child);
  // One iterator serves all calls of `line`, so each call goes on where the last one stopped:
  // first the answer, then the launches handed over.
  const lines = createInterface(child.stdout)[Symbol.asyncIterator]();
  return { name, child, line: async () => String((await lines.next()).value) };
}

/** A launch in this process. */
const acquire = (
  dataFolder = folder,
  timeout = 5000,
  onSecondLaunch: OnLaunch = () => expect.unreachable(),
) => acquireInstanceLock(dataFolder, { args: ['--flag', 'ä'], cwd: folder, timeout, onSecondLaunch });

test('of twenty launches at once one runs, and it is handed the nineteen others', async () => {
  // The line feed in the name must not end the message early. JSON writes it as an escape, so the
  // only raw one is the terminator.
  const launches = Array.from({ length: 20 }, (_, index) => launch(`corvane://open/${index} ä"\n`));
  const answers = await Promise.all(launches.map(({ line }) => line()));
  const first = launches[answers.indexOf('first')]!;
  const others = launches.filter((launch) => launch !== first);
  expect(answers.filter((answer) => answer === 'second')).toHaveLength(19);

  const handed: string[] = [];
  // The answer was read above, so these are launches. They arrive in no fixed order, hence both
  // lists are sorted.
  while (handed.length < 19) handed.push(await first.line());
  expect(handed.sort()).toEqual(others.map(({ name }) => JSON.stringify([[name], folder])).sort());
});

test('a killed instance is succeeded at once, and a hanging one is reported', async () => {
  const killed = launch('killed');
  expect(await killed.line()).toBe('first');
  // No `release` runs here: the lock has to go with the process, even though `instance.json` stays
  // behind.
  killed.child.kill('SIGKILL');
  await once(killed.child, 'exit');

  const hanging = launch('next');
  expect(await hanging.line()).toBe('first');
  if (process.platform === 'win32') return;
  // A stopped process keeps its lock but answers nobody, so the 200 ms run out. Once continued, it
  // answers again.
  hanging.child.kill('SIGSTOP');
  await expect(acquire(folder, 200)).rejects.toThrow('already running, but it does not answer');
  hanging.child.kill('SIGCONT');
  expect(await acquire()).toEqual({ first: false });
});

test('a released lock can be taken again, in a folder with a long path too', async () => {
  // 120 characters for this folder alone, more than a Unix socket's path can hold, so the socket
  // has to go elsewhere.
  const longPath = join(folder, 'long'.repeat(30));
  for (let round = 0; round < 2; round++) {
    const launches: unknown[] = [];
    const lock = await acquire(longPath, 5000, (...launch) => launches.push(launch));
    expect(await acquire(longPath)).toEqual({ first: false });
    expect(launches).toEqual([[['--flag', 'ä'], folder]]);
    if (lock.first) lock.release();
    // The lock file may stay, since the lock is the open transaction and not the file's existence.
    expect(readdirSync(longPath)).toEqual(['instance.lock']);
  }
});

test('a caller that cannot read the token is not heard', async () => {
  const lock = await acquire();
  const { address, token } = JSON.parse(readFileSync(join(folder, 'instance.json'), 'utf8'));
  // A missing token, one of another length, and one of the right length that differs in its first
  // character, as hex has no x.
  for (const guess of [undefined, '', token.replace(/./, 'x')]) {
    const socket = connect(address);
    socket.write(`${JSON.stringify({ token: guess, args: ['forged'], cwd: '/' })}\n`);
    expect(await socket.toArray()).toEqual([]);
  }
  if (lock.first) lock.release();
});
