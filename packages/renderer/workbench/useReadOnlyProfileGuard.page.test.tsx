/*
 * Renders a button that is disabled while the active profile is read-only, and watches it as the
 * profile changes. The profile name lives in the shared credentials store, which the faked API
 * reads at each request, so its answers follow the profile.
 */
import type { ProfileGuard } from '@corvane/bridge/workbench/profileGuard.ts';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../connections/index.ts';
import { answerApi, inWindow } from '../testing/index.ts';
import { useReadOnlyProfileGuard } from './useReadOnlyProfileGuard.ts';

function Screen() {
  return <button type="button" disabled={useReadOnlyProfileGuard()} />;
}

const change = page.getByRole('button');

it('follows the active profile, and asks once for each', async () => {
  const guards: Record<string, ProfileGuard> = { shop: { readOnly: true }, test: { readOnly: false } };
  const asked: string[] = [];
  answerApi({
    async zavuGuardGet() {
      const profile = credentialsStore.getState().profileName;
      asked.push(profile);
      return { success: true, profile, guard: guards[profile]! };
    },
  });
  const { setProfileName } = credentialsStore.getState();
  setProfileName('shop');
  await render(inWindow(<Screen />));
  await expect.element(change).toBeDisabled();
  setProfileName('test');
  await expect.element(change).toBeEnabled();
  // The answer for "shop" is still fresh, so going back must not add a third entry to the list.
  setProfileName('shop');
  await expect.element(change).toBeDisabled();
  expect(asked).toEqual(['shop', 'test']);
});

// Nothing answers the API here; an unknown guard must leave the button enabled.
it('lets the main process decide when it gets no answer', async () => {
  await render(inWindow(<Screen />));
  await expect.element(change).toBeEnabled();
});
