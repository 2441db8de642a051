/*
 * Renders the whole reference page in a browser and checks its accessibility, then opens four
 * overlays in turn, checks each one and closes it by Escape.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../../testing/index.ts';
import { UiFoundationView } from './UiFoundationView.tsx';

test('everyone can use every piece of the kit', async () => {
  await render(<UiFoundationView />);
  await expectAccessible();

  for (const [opener, role] of [
    ['Open details sheet', 'dialog'],
    ['Open tool dialog', 'dialog'],
    ['Object actions', 'menu'],
    ['Storage summary', 'dialog'],
  ] as const) {
    const button = page.getByRole('button', { name: opener });
    await button.click();
    await expect.element(page.getByRole(role)).toBeVisible();
    await expectAccessible(page.getByRole(role).element());
    await userEvent.keyboard('{Escape}');
    // Three of the four share the role `dialog`, so each must be gone before the next is looked
    // up.
    await expect.element(page.getByRole(role)).not.toBeInTheDocument();
    await expect.element(button).toHaveFocus();
  }
});
