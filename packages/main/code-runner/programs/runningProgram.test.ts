/*
 * Drives `startProgram` with real shell scripts and checks how a run settles and that none of its
 * processes survive it. Several scripts print a word or their process numbers first, and
 * `onOutput` then triggers the stop, abort or exit, so that nothing happens before the script is
 * ready. The last three tests start a Node process of their own, as that one has to exit, be
 * killed or use up its file handles.
 */
import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, describe, expect, test, vi } from 'vitest';
import { processesWith } from '../../../../test/support/processesWith.ts';
import { type ProgramCall, startProgram } from './runningProgram.ts';

const testOnUnix = test.skipIf(process.platform === 'win32');

// Also runs after a failed test, so that the faked clock of one test cannot freeze the time limits
// of the next.
afterEach(() => void vi.useRealTimers());

/** One that has ended, but whose end nobody has noticed yet, does not run. */
const isRunning = (pid: string) => {
  // `stat=` prints no header, so a number that is gone gives empty output, which the pattern
  // rejects just as it does a state beginning with Z.
  const { stdout } = spawnSync('ps', ['-o', 'stat=', '-p', pid], { encoding: 'utf8' });
  return /^[^Z]/.test(stdout.trim());
};

/**
 * The options come last, so even an explicit `outputLimit: undefined` replaces the 1000 here.
 */
const run = (script: string, options: Partial<ProgramCall> = {}) =>
  startProgram({
    program: '/bin/sh',
    args: ['-c', script],
    env: { PATH: process.env.PATH },
    timeLimit: 60_000,
    outputLimit: 1000,
    ...options,
  });

testOnUnix('a program ends in one of six ways', async () => {
  // The time limits stand still until `onOutput` moves the clock by 300. That ends only the run
  // with a limit of 300, as the others have 60,000.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const stopped = run('sleep 60');
  // The reason is noted before the signal is sent, so the exit that follows cannot turn `stopped`
  // into `failed`.
  stopped.stop();
  const runs = [
    run('read word; echo "got $word"; echo bad >&2', { input: 'it\n' }),
    run('exit 3'),
    run('', { program: '/nowhere/aws' }),
    run('', { program: '/bin/sh/aws' }),
    // Its time runs out once it has written, however long that takes.
    run('echo begun; sleep 60', { timeLimit: 300, onOutput: () => vi.advanceTimersByTime(300) }),
    run('yes'),
    stopped,
  ];
  const ended = await Promise.all(runs.map(({ finished }) => finished));
  // A killed program has no exit code, so its signal shows instead.
  expect(ended.map(({ outcome, code, signal }) => [outcome, code ?? signal])).toEqual([
    ['succeeded', 0],
    ['failed', 3],
    ['not-started', 'ENOENT'],
    ['not-started', 'ENOTDIR'],
    ['timed-out', 'SIGKILL'],
    ['too-much-output', 'SIGKILL'],
    ['stopped', 'SIGKILL'],
  ]);
  expect(ended[0]).toMatchObject({ stdout: 'got it\n', stderr: 'bad\n' });
  expect(ended[4]?.stdout).toBe('begun\n');

  // Its number may belong to another program by now.
  const kill = vi.spyOn(process, 'kill');
  // The outcome is already settled, so `stop` returns before it sends anything.
  runs[0]!.stop();
  expect(kill).not.toHaveBeenCalled();
  kill.mockRestore();
});

testOnUnix('a program that is asked to end can tidy up, and is killed when it does not end', async () => {
  // Aborts only after `ready`, when the trap is in place. An empty answer makes the shell ignore
  // SIGINT, so only the kill after 10 milliseconds ends it.
  const stopped = async (answer: string, killAfter: number) => {
    const controller = new AbortController();
    const { outcome, code, signal, stdout } = await run(
      `trap '${answer}' INT; echo ready; while :; do sleep 0.01; done`,
      {
        softStop: { signal: 'SIGINT', killAfter },
        signal: controller.signal,
        onOutput: () => controller.abort(),
      },
    ).finished;
    return [outcome, code ?? signal, stdout];
  };
  expect(await stopped('echo tidy; exit 4', 60_000)).toEqual(['stopped', 4, 'ready\ntidy\n']);
  expect(await stopped('', 10)).toEqual(['stopped', 'SIGKILL', 'ready\n']);

  const began = run('echo begun', { signal: AbortSignal.abort() });
  expect(await began.finished).toMatchObject({ outcome: 'stopped', stdout: '' });
});

testOnUnix('both outputs can have one limit, and without any limit none is kept', async () => {
  const pieces: string[] = [];
  const onOutput = (text: string, stream: string) => pieces.push(`${stream}: ${text}`);
  const call = { outputLimit: undefined, onOutput };
  const both = await run('yes & yes >&2', { outputLimit: undefined, totalOutputLimit: 99_999 }).finished;
  expect([both.outcome, both.stdout.length + both.stderr.length]).toEqual(['too-much-output', 99_999]);

  // The é takes two bytes, so a limit of 3 cuts it in half: the decoder holds its first byte back,
  // and `bb` remains.
  const cut = await run('printf bbéb >&2', { ...call, totalOutputLimit: 3 }).finished;
  expect(cut).toMatchObject({ outcome: 'too-much-output', stdout: '', stderr: 'bb' });
  expect(await run('echo much', call).finished).toMatchObject({ outcome: 'succeeded', stdout: '' });
  expect(pieces).toEqual(['stderr: bb', 'stdout: much\n']);
});

testOnUnix('a program can be left waiting for input', async () => {
  // With null the input stays open, so `read` blocks until the time limit. Otherwise it would meet
  // the end of the input at once.
  const waiting = run('read word; echo "got $word"', { input: null, timeLimit: 300 });
  expect(await waiting.finished).toMatchObject({ outcome: 'timed-out', stdout: '' });
});

describe.runIf(process.platform === 'linux')('nothing is left of a child', () => {
  const folder = mkdtempSync(join(tmpdir(), 'run-'));
  afterAll(() => rmSync(folder, { recursive: true }));

  // `exec` keeps the printed number for `sleep`. Its output goes to stderr, as `$(...)` would
  // otherwise wait for it to end.
  const sleeper = `sh -c 'echo $$; exec sleep 60 >&2'`;
  // In the last case the variable, the group and the parent are all lost, so only the working
  // folder still tells that the child belongs to the run.
  test.each([
    ['in a session of its own that holds the output open', `setsid ${sleeper}`],
    ['with another environment', `env -i ${sleeper}`],
    ['with both, which works in the folder of the run', `env -i setsid ${sleeper}`],
  ])('%s', async (_, child) => {
    // The shell between the two has ended when the program prints the child's number.
    const { outcome, stdout } = await run(`echo "$(${child} &)"`, { ownFolder: folder }).finished;
    expect([outcome, isRunning(stdout.trim())]).toEqual(['succeeded', false]);
    // Without a real number, the check above would pass for a child that never started.
    expect(stdout).toMatch(/^\d+\n$/);
  });

  test('that the program still knows when it is stopped', async () => {
    // Here neither variable, group nor folder helps. The shell waits, so the child still has it as
    // its parent and is found that way.
    const running = run(`cd /; env -i setsid ${sleeper} & wait`, { onOutput: () => running.stop() });
    const { outcome, stdout } = await running.finished;
    expect([outcome, isRunning(stdout.trim())]).toEqual(['stopped', false]);
  });

  // Each copy starts its successor in a new session and ends, so its number keeps changing.
  writeFileSync(join(folder, 'hop'), 'setsid sh "$0" &');

  test('that replaces itself all the time, or has hundreds of others', async () => {
    // Called with 4, it starts up to 4 + 16 + 64 + 256 = 340 others, each in a session of its own.
    writeFileSync(
      join(folder, 'grow'),
      '[ $1 = 0 ] || for _ in 1 2 3 4; do setsid sh "$0" $(($1 - 1)) & done; wait',
    );
    const { outcome } = await run(`sh '${folder}/hop'; sh '${folder}/grow' 4 & sleep 0.2`).finished;
    expect(outcome).toBe('succeeded');
    // A single look could miss a process that is just being replaced.
    for (let look = 0; look < 100; look++) expect(processesWith(folder)).toEqual([]);
  });

  test('on a computer that stands still for seconds all the time', async () => {
    let time = Date.now();
    // Each question for the time jumps 4 seconds, past the 3 that `RunProcesses` allows, so only
    // its minimum number of looks keeps the search going.
    const clock = vi.spyOn(Date, 'now').mockImplementation(() => (time += 4000));
    const { outcome } = await run(`sh '${folder}/hop'; sleep 0.2`).finished;
    clock.mockRestore();
    expect(outcome).toBe('succeeded');
    for (let look = 0; look < 100; look++) expect(processesWith(folder)).toEqual([]);
  });
});

testOnUnix('neither it nor its children outlive this process', async () => {
  const script = `
    import { startProgram } from ${JSON.stringify(import.meta.resolve('./runningProgram.ts'))};
    startProgram({
      program: '/bin/sh',
      args: ['-c', 'sleep 60 & echo $$ $!; wait'],
      env: process.env,
      timeLimit: 60_000,
      outputLimit: 1000,
      onOutput(text) {
        console.log(text);
        process.exit();
      },
    });`;
  const output = execFileSync(process.execPath, ['--input-type=module', '--eval', script], {
    encoding: 'utf8',
  });
  const pids = output.trim().split(' ');
  expect(pids).toHaveLength(2);
  await expect.poll(() => pids.filter(isRunning)).toEqual([]);
});

testOnUnix('a run that is watched ends when this process is killed', async () => {
  // SIGKILL leaves this process no chance to run its exit tasks, so the watcher alone can end the
  // run, including the child in another session.
  const script = `
    import { startProgram } from ${JSON.stringify(import.meta.resolve('./runningProgram.ts'))};
    startProgram({
      program: '/bin/sh',
      args: ['-c', 'setsid sleep 60 & echo $! $$; wait'],
      env: process.env,
      timeLimit: 60_000,
      isWatched: true,
      onOutput: (text) => console.log(text),
    });`;
  const parent = spawn(process.execPath, ['--input-type=module', '--eval', script]);
  const [output] = await once(parent.stdout, 'data');
  const pids = String(output).trim().split(' ');
  expect(pids).toHaveLength(2);
  const running = () => spawnSync('ps', ['-Ao', 'ppid=,args='], { encoding: 'utf8' }).stdout;
  // The kill must wait until the watcher shows up as a child of that process.
  await expect.poll(running).toMatch(new RegExp(`^ *${parent.pid} .*watcher`, 'm'));
  parent.kill('SIGKILL');
  await expect.poll(() => pids.filter(isRunning)).toEqual([]);
});

testOnUnix('too many open files only keep it from starting', () => {
  const script = `
    import { openSync, writeSync } from 'node:fs';
    import { startProgram } from ${JSON.stringify(import.meta.resolve('./runningProgram.ts'))};
    try {
      for (;;) openSync('/dev/null');
    } catch {}
    const call = { program: '/bin/sh', args: [], env: {}, timeLimit: 60_000, outputLimit: 1000 };
    const { outcome, code } = await startProgram(call).finished;
    writeSync(1, outcome + ' ' + code);`;
  // The shell lowers the limit for itself and then becomes Node, which inherits it. `$0` is the
  // path of Node.
  const limited = ['-c', 'ulimit -n 100 && exec "$0" "$@"', process.execPath];
  const output = execFileSync('/bin/sh', [...limited, '--input-type=module', '--eval', script], {
    encoding: 'utf8',
  });
  expect(output).toBe('not-started EMFILE');
});
