/*
 * Checks that Stages names the step in its errors, for a timeout, a stop and a failure of the work
 * itself.
 */
import { expect, test } from 'vitest';
import { Stages } from './stages.ts';

test('A step that takes too long is named, and so is one that fails', async () => {
  // This never settles, so only the 5 ms deadline can end the step. The message says 30 seconds
  // all the same, as its text is fixed.
  const never = new Promise(() => {});
  await expect(new Stages(undefined, 5).run('Listing', () => never)).rejects.toThrow(
    /^Permission preflight timed out after 30 seconds\..* Stalled stage: Listing \(\d+ ms\)\.$/,
  );
  const stages = new Stages(AbortSignal.abort(new Error('Paused.')));
  await expect(stages.run('Listing', () => never)).rejects.toThrow('Listing: Paused.');
  await expect(new Stages().run('Listing', () => Promise.reject(new Error('No.')))).rejects.toThrow(
    'Listing: No.',
  );
  // Some servers say no more than a code.
  const refusal = Object.assign(new Error('UnknownError'), { name: 'AccessDenied' });
  await expect(new Stages().run('Listing', () => Promise.reject(refusal))).rejects.toThrow(
    'Listing: AccessDenied',
  );
});
