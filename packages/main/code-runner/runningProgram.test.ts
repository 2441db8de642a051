import { execFileSync, spawnSync } from 'node:child_process';
import { afterEach, expect, test, vi } from 'vitest';
import { type ProgramCall, startProgram } from './runningProgram.ts';

const testOnUnix = test.skipIf(process.platform === 'win32');

afterEach(() => void vi.useRealTimers());

/** One that has ended, but whose end nobody has noticed yet, does not run. */
const isRunning = (pid: string) => {
  const { stdout } = spawnSync('ps', ['-o', 'stat=', '-p', pid], { encoding: 'utf8' });
  return /^[^Z]/.test(stdout.trim());
};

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
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const stopped = run('sleep 60');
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
  runs[0]!.stop();
  expect(kill).not.toHaveBeenCalled();
  kill.mockRestore();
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
  const limited = ['-c', 'ulimit -n 100 && exec "$0" "$@"', process.execPath];
  const output = execFileSync('/bin/sh', [...limited, '--input-type=module', '--eval', script], {
    encoding: 'utf8',
  });
  expect(output).toBe('not-started EMFILE');
});
