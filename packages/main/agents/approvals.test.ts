/*
 * Tries the limits of `Approvals` on its own, with pages that merely record or swallow what is
 * pushed: the time to answer, the missing window and the cap of ten.
 */
import { expect, it, vi } from 'vitest';
import { Approvals } from './approvals.ts';

const change = {
  agent: 'a',
  accountLabel: 'Ada',
  bucketName: 'films',
  key: 'a.txt',
  action: 'delete',
  keepsVersions: false,
} as const;
/**
 * Stays unaborted, since nothing keeps the controller.
 */
const { signal } = new AbortController();

it('takes silence for no, and does not ask where nobody could answer', async () => {
  const page = { send: vi.fn() };
  await expect(new Approvals(() => page, 10).ask(change, signal)).rejects.toThrow('did not answer');
  expect(page.send.mock.lastCall?.[1]).toMatchObject({ outcome: 'timeout' });
  await expect(new Approvals(() => undefined).ask(change, signal)).rejects.toThrow('No window');
});

it('lets ten changes wait at most', async () => {
  const approvals = new Approvals(() => ({ send() {} }));
  // Each refusal is caught at once, because `refuseAll` rejects all ten together. The eleventh
  // fails before it is stored, so it leaves these waiting.
  const waiting = Array.from({ length: 10 }, () => approvals.ask(change, signal).catch(() => 'refused'));
  await expect(approvals.ask(change, signal)).rejects.toThrow('Too many');
  approvals.refuseAll();
  expect(await Promise.all(waiting)).toEqual(waiting.map(() => 'refused'));
});
