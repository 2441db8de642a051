import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../../testing/index.ts';
import { UiFoundationView } from './UiFoundationView.tsx';

/** Checks what shows now, once the spinners and placeholders, which would never end, stand still. */
function expectAllAccessible(part?: Element) {
  for (const animation of document.getAnimations())
    if (animation.effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY) animation.cancel();
  return expectAccessible(part);
}

test.each(['light', 'dark'])('everyone can use every piece of the kit: %s', async (theme) => {
  document.documentElement.className = theme;
  await render(<UiFoundationView />);
  await expectAllAccessible();

  for (const [opener, role] of [
    ['Open details sheet', 'dialog'],
    ['Object actions', 'menu'],
    ['Storage summary', 'dialog'],
  ] as const) {
    const button = page.getByRole('button', { name: opener });
    await button.click();
    await expect.element(page.getByRole(role)).toBeVisible();
    await expectAllAccessible(page.getByRole(role).element());
    await userEvent.keyboard('{Escape}');
    await expect.element(page.getByRole(role)).not.toBeInTheDocument();
    await expect.element(button).toHaveFocus();
  }
});
