/*
 * Tests that a run over many objects outlasts single failures, reports them in full, and does not
 * hold up the event loop when everything fails at once.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { codedError } from '../errors/codedError.ts';
import { changeEach } from './changeEach.ts';

it('goes on after a failure, and names each with its reason and its target', async () => {
  // The second has no message, so the report must fall back on `otherwise`.
  const faults = new Map([
    ['a', codedError('AccessDenied', 'Not yours')],
    ['c', new Error()],
  ]);
  // The version ids show that a failure keeps the other members of its target.
  const targets = ['a', 'b', 'c', 'd'].map((key) => ({ key, versionId: `${key}1` }));
  const outcome = await changeEach(targets, { lanes: 2, otherwise: 'It failed' }, async ({ key }) => {
    const fault = faults.get(key);
    if (fault) throw fault;
  });
  expect(outcome).toEqual({
    success: false,
    successCount: 2,
    failed: [
      { key: 'a', versionId: 'a1', code: 'AccessDenied', error: 'Not yours' },
      { key: 'c', versionId: 'c1', code: 'Error', error: 'It failed' },
    ],
  });
});

it('leaves others their turn when all that is left fails at once', async () => {
  let count = 0;
  const targets = Array.from({ length: 10_000 }, () => ({ key: 'a' }));
  const run = changeEach(targets, { lanes: 8, otherwise: 'It failed' }, async () => {
    count++;
    throw codedError('NotLoggedIn', 'Not logged in');
  });
  await nextTurn();
  // Every hundredth failure makes its lane wait a turn, so eight lanes come to rest after about
  // 800 calls.
  expect(count).toBeLessThan(1000);
  expect(await run).toMatchObject({ successCount: 0, failed: { length: targets.length } });
});
