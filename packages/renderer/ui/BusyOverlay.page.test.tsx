/*
 * Checks in a browser how the overlay holds input back, first with a way to cancel and then over a
 * page that has a button of its own. Each test rerenders one tree, so the overlay comes, changes
 * and goes while the rest stays mounted. Keys go to whatever has the focus, so the results also
 * depend on where the overlay puts it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../testing/index.ts';
import { BusyOverlay, Button } from './index.ts';

test('only holds the input back at first, then says more and can be cancelled by button or Escape', async () => {
  const cancel = vi.fn();
  const overlay = (isSeen: boolean) => (
    <BusyOverlay message="Switching…" detail="To play" isSeen={isSeen} onCancel={cancel} />
  );
  const screen = await render(overlay(false));
  // At opacity 0 the dialog is open all the same, and can be found by its role.
  await expect.element(page.getByRole('dialog')).toHaveStyle({ opacity: '0' });
  await screen.rerender(overlay(true));
  // A key that is still down from before must not press the button.
  await userEvent.keyboard('{Enter}');
  expect(cancel).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await userEvent.keyboard('{Escape}');
  // One call comes from the button and one from Escape.
  expect(cancel).toHaveBeenCalledTimes(2);
});

test('covers the window for mouse and keyboard, says why, and gives the focus back', async () => {
  const pressed = vi.fn();
  // One spy counts both keys that get through to the window and clicks on the button underneath.
  window.addEventListener('keydown', pressed);
  onTestFinished(() => window.removeEventListener('keydown', pressed));
  const content = (busy?: string) => (
    <>
      <Button onClick={pressed}>Delete</Button>
      {busy && <BusyOverlay message={busy} />}
    </>
  );
  const screen = await render(content());
  const button = page.getByRole('button', { name: 'Delete', includeHidden: true });
  // Without this the overlay would have no focus to give back to the button at the end.
  (button.element() as HTMLElement).focus();

  await screen.rerender(content('Validating credentials...'));
  await expect.element(page.getByRole('status')).toHaveTextContent('Validating credentials...');
  await expectAccessible();
  for (const key of ['{Escape}', '{Escape}', '{Tab}', '{Enter}']) await userEvent.keyboard(key);
  await userEvent.click(document.documentElement, { position: { x: 20, y: 20 } });
  // Only the message changes, so the same dialog stays open and its name must follow.
  await screen.rerender(content('Switching profile...'));
  await expect.element(page.getByRole('dialog')).toHaveAccessibleName('Switching profile...');
  expect(pressed).not.toHaveBeenCalled();

  await screen.rerender(content());
  await expect.element(button).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(pressed).toHaveBeenCalled();
});
