/*
 * Mounts the line in a real browser inside a square of 200 pixels and checks, for both directions,
 * that keys and a drag lead to the expected share. The share lives in the wrapper's state, so each
 * step starts from where the last one ended.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../testing/index.ts';
import { SplitSeparator } from './SplitSeparator.tsx';

function Split({ orientation }: { orientation: 'horizontal' | 'vertical' }) {
  const [ratio, setRatio] = useState(0.5);
  return (
    <div
      style={{
        width: 200,
        height: 200,
        display: 'flex',
        flexDirection: orientation === 'horizontal' ? 'column' : 'row',
      }}
    >
      <div style={{ flex: `0 0 ${ratio * 100}%` }}>before</div>
      <SplitSeparator
        orientation={orientation}
        ratio={ratio}
        bounds={[0.2, 0.78]}
        label="Resize"
        onRatio={setRatio}
      />
    </div>
  );
}

test.each([
  ['horizontal', 'ArrowUp', 'ArrowDown'],
  ['vertical', 'ArrowLeft', 'ArrowRight'],
] as const)('a %s line moves by keys and by dragging', async (orientation, less, more) => {
  await render(<Split orientation={orientation} />);
  const line = page.getByRole('separator', { name: 'Resize' });
  // Waits for the new share before the next key, since a key is reckoned from the share rendered
  // last.
  const press = async (key: string, share: string) => {
    await userEvent.keyboard(`{${key}}`);
    await expect.element(line).toHaveAttribute('aria-valuenow', share);
  };
  (line.element() as HTMLElement).focus();
  await press(less, '45');
  await press('End', '78');
  // 78 + 5 would be 83, but keys stop at the upper bound.
  await press(more, '78');
  await press('Home', '20');
  await press(more, '25');
  await expectAccessible();

  await press('End', '78');
  // Its middle.
  await userEvent.dragAndDrop(line, page.getByText('before'));
  // At 78% the first part is 156 pixels long, so its middle is at 78, and 78 / 200 = 0.39.
  await expect.element(line).toHaveAttribute('aria-valuenow', '39');
});
