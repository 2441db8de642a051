// Declares what `cdp` can send.
import type {} from '@vitest/browser-playwright';
import { expect, onTestFinished, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { renderHook } from 'vitest-browser-react';
import { sendWindowEvent } from '../../window/index.ts';
import { requestThemeChange } from './requestThemeChange.ts';

/**
 * Changes what the `prefers-color-scheme` query answers, through the browser's debugging protocol,
 * as a page cannot set it itself.
 */
async function setSystemScheme(value: 'light' | 'dark' | ''): Promise<void> {
  await cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] });
}

const { classList } = document.documentElement;
const applied = () => ['light', 'dark'].filter((scheme) => classList.contains(scheme));

test('the theme of the last run is there at once, and the user can choose another', async () => {
  onTestFinished(() => setSystemScheme(''));
  await setSystemScheme('dark');
  localStorage.setItem('theme', 'system');
  // Imported only now, because the module reads the stored theme while it loads.
  const { useTheme } = await import('./useTheme.ts');
  expect(applied()).toEqual(['dark']);

  const { result, act } = await renderHook(() => useTheme());
  expect(result.current.theme).toBe('system');
  await setSystemScheme('light');
  await act(() => result.current.setTheme('dark'));
  expect(applied()).toEqual(['dark']);

  // "sepia" is no theme, so the listener drops it.
  await act(() => sendWindowEvent('mirelo:set-theme', 'sepia'));
  expect(result.current.theme).toBe('dark');
  await act(() => requestThemeChange('system'));
  expect(result.current.theme).toBe('system');
  expect(localStorage.getItem('theme')).toBe('system');
  // Polled, since a view transition calls its callback later.
  await expect.poll(applied).toEqual(['light']);

  // The page is light here. "dark" begins a transition, "light" applies at once, and the late
  // callback for "dark" must then leave the classes alone.
  await act(() => {
    result.current.setTheme('dark');
    result.current.setTheme('light');
  });
  // Waits for a transition begun afterwards, so the earlier callback has run by then.
  await document.startViewTransition().updateCallbackDone;
  expect(applied()).toEqual(['light']);
});
