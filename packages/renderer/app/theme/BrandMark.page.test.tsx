/*
 * Renders the mark with its own image, an empty source and a missing file.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { BrandMark } from './BrandMark.tsx';

test('a drawing takes the place of an image that cannot be shown', async () => {
  const { container } = await render(
    <>
      <BrandMark className="size-8" />
      <BrandMark className="size-8" src="" />
      <BrandMark className="size-8" src="/missing.png" />
    </>,
  );
  const marks = () => [...container.children].map((mark) => mark.getAttribute('data-brand-mark'));
  // Polled, because the missing file gives way to the drawing only after the browser reports the
  // error.
  await expect.poll(marks).toEqual(['image', 'svg', 'svg']);
});
