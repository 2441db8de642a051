/*
 * Goes by keyboard from a command in the search field to the section of the documentation about
 * it, then by a button back to the field, where the command is run.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, inWindow } from '../../testing/index.ts';
import { App } from './App.tsx';

test('a command leads to its documentation, and that back to the command', async () => {
  credentialsStore.setState({ accessKeyId: 'AKIA1', profileName: 'work', buckets: ['photos'] });
  answerApi({ getAwsSessionStatus: async () => ({ success: true, session: null }) });
  await render(inWindow(<App />));
  await userEvent.keyboard('{Control>}k{/Control}');
  const field = page.getByRole('combobox', { name: 'Search commands' });
  await expect.element(field).toHaveFocus();
  await userEvent.fill(field, '>dark theme');
  // Shift and Enter open the documentation; Enter alone, as at the end of the test, runs the
  // command.
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');
  await expect.element(page.getByRole('heading', { name: 'Dark Mode / Light Mode' })).toBeVisible();
  // A visible heading does not prove the jump: the mark must be on the section that belongs to the
  // command.
  await expect
    .poll(() => document.querySelector('[data-deep-link-target]')?.id)
    .toBe('doc-section-changing-theme');

  await page.getByRole('button', { name: /^Dark theme/ }).click();
  await expect.element(field).toHaveValue('Dark theme');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => document.documentElement.classList.contains('dark')).toBe(true);
});
