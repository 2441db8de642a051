/*
 * Walks the notice through one whole life against a faked API: shown while changes are let
 * through, still there after a failed request to end that, gone after a successful one. The two
 * fakes share `guard`, so what the second call sets is what the next read reports.
 */
import type { ProfileGuard } from '@corvane/bridge/workbench/profileGuard.ts';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../testing/index.ts';
import { AllowedChangesNotice } from './AllowedChangesNotice.tsx';

test('tells until when a read-only profile lets changes through, and ends it', async () => {
  // Fifteen minutes ahead, so the time cannot run out while the test does.
  let guard: ProfileGuard = { readOnly: true, unlockedUntil: Date.now() + 900_000 };
  const asked: unknown[] = [];
  answerApi({
    zavuGuardGet: async () => ({ success: true, profile: 'shop', guard }),
    async zavuGuardSet(request) {
      asked.push(request);
      // Only the first call fails, and `guard` stays as it was, which keeps the button there for a
      // second click.
      if (asked.length === 1) return { success: false, error: 'The disk is full.' };
      guard = { readOnly: true };
      return { success: true, guard };
    },
  });
  await render(inWindow(<AllowedChangesNotice />));
  const notice = page.getByRole('region', { name: 'Changes allowed' });
  await expect.element(notice).toHaveTextContent(/changes are allowed until \d/);
  await expectAccessible();
  const end = page.getByRole('button', { name: 'Refuse changes again' });
  await end.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The disk is full.');
  await end.click();
  await expect.element(notice).not.toBeInTheDocument();
  // The failed attempt and the repeated one send the same request.
  expect(asked).toEqual(Array(2).fill({ profile: 'shop', readOnly: true }));
});
