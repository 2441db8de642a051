/*
 * Pins down when a reply counts as an answer and when it becomes an error.
 */
import type { BulkReply } from '@corvane/bridge/bucket-settings/bulk.ts';
import { expect, test } from 'vitest';
import { answerOf } from './answerOf.ts';

const ask = async (reply: BulkReply) => (await answerOf(Promise.resolve(reply))).failed;

test('a run over many objects has an answer, also if some failed, unless it was refused', async () => {
  const failed = [{ key: 'a', code: 'AccessDenied', error: 'Access Denied' }];
  expect(await ask({ success: false, successCount: 9, failed })).toEqual(failed);
  // Here failed is a number and not a list, so the reply is rejected in spite of telling of
  // partial work.
  const partlyDone = { success: false, failed: 1, error: 'Something remains' } as const;
  await expect(answerOf(Promise.resolve(partlyDone))).rejects.toThrow(partlyDone.error);
  // Without a failed list, the error carries the whole reply along.
  const refusal = { success: false, code: 'ValidationError', error: 'Select an object' } as const;
  await expect(ask(refusal)).rejects.toMatchObject({ message: refusal.error, reply: refusal });
});
