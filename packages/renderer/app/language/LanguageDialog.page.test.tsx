/*
 * Picks Japanese in the dialog and checks that the title, the document's language and the stored
 * setting all follow.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../../testing/index.ts';
import { localeStore } from '../../window/index.ts';
import { LanguageDialog } from './LanguageDialog.tsx';

test('the window speaks the chosen language at once, and after a restart', async () => {
  // Runs even when the test fails, so later tests find English again.
  onTestFinished(() => localeStore.getState().setLocale('en'));
  const onOpenChange = vi.fn();
  await render(<LanguageDialog open onOpenChange={onOpenChange} />);
  await expectAccessible();

  await page.getByRole('combobox', { name: 'Interface language' }).click();
  await page.getByRole('option', { name: '日本語 · Japanese' }).click();
  await expect.element(page.getByRole('dialog', { name: '言語と地域' })).toBeVisible();
  expect(document.documentElement.lang).toBe('ja');
  // Nothing is reloaded here; the stored value is what a restart would read.
  expect(JSON.parse(localStorage.getItem('mirelo:locale')!)).toMatchObject({ state: { locale: 'ja' } });

  // The button already carries its Japanese name, and closing is only reported to the parent.
  await page.getByRole('button', { name: '閉じる' }).click();
  expect(onOpenChange).toHaveBeenCalledWith(false);
});
