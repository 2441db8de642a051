/*
 * Keeps 1.5 million small objects in a child Node process under the limit, and checks that V8's
 * new space, in MB, ends up between 4 and 32.
 */
import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';

// The awaited turn between batches lets the observer of collections run; within one synchronous
// loop its callback would not get a chance to change the limit.
test('gives the youngest objects the room that busy work needs, and no more for what is kept', () => {
  // In a process of its own, as it holds for a whole process.
  const script = `
    import { getHeapSpaceStatistics } from 'node:v8';
    import { setImmediate as turn } from 'node:timers/promises';
    import { limitYoungHeap } from '${import.meta.resolve('./limitYoungHeap.ts')}';
    limitYoungHeap();
    const kept = [];
    for (let page = 0; page < 300; page++) {
      for (let index = 0; index < 5000; index++) kept.push({ page, key: [index] });
      await turn();
    }
    const young = getHeapSpaceStatistics().find((space) => space.space_name === 'new_space');
    console.log(young.space_size / 1024 ** 2);`;
  const room = Number(execFileSync(process.execPath, ['--input-type=module', '--eval', script]));
  expect(room).toBeGreaterThanOrEqual(4);
  expect(room).toBeLessThanOrEqual(32);
});
