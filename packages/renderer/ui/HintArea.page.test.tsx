import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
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
  await vi.advanceTimersByTimeAsync(300);
  await expect.element(tooltip).toHaveTextContent('Delete file');
  await page.getByText('Text').hover();
  await expect.element(tooltip).not.toBeInTheDocument();

  await control.hover();
  await vi.advanceTimersByTimeAsync(100);
  page
    .getByText('Text')
    .element()
    .dispatchEvent(new PointerEvent('pointerover', { bubbles: true }));
  vi.advanceTimersByTime(300);
  await vi.advanceTimersByTimeAsync(300);
  // Two frames show what there is to show.
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
  expect(tooltip.elements()).toEqual([]);
});
