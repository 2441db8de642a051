/*
 * Checks when the shared tooltip of a `HintArea` comes and when it stays away. The first test
 * moves the timers by hand to hit the moment between the pointer's leaving and the next render;
 * the second runs in real time and tells focus reached by Tab from focus set by script.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { holdTime } from '../testing/index.ts';
import { HintArea } from './HintArea.tsx';

test('no tooltip comes for a control that the pointer leaves in that moment', async () => {
  holdTime();
  await render(
    <HintArea>
      <p>Text</p>
      <button type="button" data-hint="Delete file" className="relative">
        Delete
      </button>
    </HintArea>,
  );
  const tooltip = page.getByRole('tooltip');
  const control = page.getByRole('button', { name: 'Delete' });
  await control.hover();
  // Just as long as the area's `delay`, so the tooltip is due now.
  await vi.advanceTimersByTimeAsync(300);
  await expect.element(tooltip).toHaveTextContent('Delete file');
  await page.getByText('Text').hover();
  await expect.element(tooltip).not.toBeInTheDocument();

  await control.hover();
  await vi.advanceTimersByTimeAsync(100);
  // Dispatched directly, as a real hover would give React time to render and clear the timer. The
  // timer set 100 ms ago is thus still pending.
  page
    .getByText('Text')
    .element()
    .dispatchEvent(new PointerEvent('pointerover', { bubbles: true }));
  // Advancing synchronously fires that timer before the effect's cleanup can run. `show` then has
  // to find that the control is no longer the hinted one; the async step after it lets React draw
  // the outcome.
  vi.advanceTimersByTime(300);
  await vi.advanceTimersByTimeAsync(300);
  // Two frames show what there is to show.
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
  expect(tooltip.elements()).toEqual([]);
});

test('a tooltip comes for a control that the user walks to, and not when a dialog gives the focus back', async () => {
  await render(
    <HintArea>
      <button type="button" data-hint="More actions" className="relative">
        More
      </button>
    </HintArea>,
  );
  const tooltip = page.getByRole('tooltip');
  // Focus from the keyboard shows the tooltip without the delay.
  await userEvent.keyboard('{Tab}');
  await expect.element(tooltip).toHaveTextContent('More actions');
  const control = page.getByRole('button', { name: 'More' }).element() as HTMLElement;
  control.blur();
  await expect.element(tooltip).not.toBeInTheDocument();

  // A key press before `focus()` makes the browser treat the focus as the keyboard's, so
  // `:focus-visible` matches although nobody walked there. That selector alone could not tell the
  // two cases apart.
  await userEvent.keyboard('{Escape}');
  control.focus();
  expect(control.matches(':focus-visible')).toBe(true);
  // The check below looks only once, so a tooltip on its way gets time to appear first.
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
  expect(tooltip.elements()).toEqual([]);
});
