/*
 * Starts one marked child and checks that both ways of listing processes, reading `/proc` and
 * parsing `ps`, describe it alike.
 */
import { spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { listByPs, listProcesses } from './listProcesses.ts';

test.runIf(process.platform === 'linux')('ps tells the same as /proc', () => {
  // Its own, as other runs of this test may be under way.
  const CORVANE_RUN = randomUUID();
  const variable = `CORVANE_RUN=${CORVANE_RUN}`;
  const env = { PATH: process.env.PATH, CORVANE_RUN };
  const child = spawn('sleep', ['60'], { env, detached: true });
  try {
    const marked = (found: { isMarked: boolean } | undefined) => found?.isMarked;
    // `started` and `groups` are set apart because `listByPs` asks for neither start time nor
    // session: it answers an empty string and the process group alone.
    const { started, groups, ...others } = [...listProcesses({ variable })].find(marked)!;
    expect(others).toEqual({
      pid: child.pid,
      parent: process.pid,
      hasEnded: false,
      isMarked: true,
      isUnclear: false,
    });
    // On Linux this option shows the environment.
    expect(listByPs({ variable }, ['axwwe']).filter(marked)).toEqual([
      { ...others, started: '', groups: groups.slice(0, 1) },
    ]);
  } finally {
    child.kill();
  }
});
