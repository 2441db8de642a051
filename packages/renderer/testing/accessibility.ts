import axe from 'axe-core';
import { expect } from 'vitest';

/** Fails when people with other eyes, hands or ears than most could not use what the page shows now. */
export async function expectAccessible(part: Element = document.body): Promise<void> {
  // What still fades in has the contrast of its half-way colours. Spinners never end.
  const fading = document
    .getAnimations()
    .filter(({ effect }) => effect?.getComputedTiming().endTime !== Number.POSITIVE_INFINITY);
  await Promise.all(fading.map(({ finished }) => finished.catch(() => {})));
  const { violations } = await axe.run(part, {
    resultTypes: ['violations'],
    rules: {
      // A part of the window is no whole page.
      region: { enabled: false },
      'page-has-heading-one': { enabled: false },
      // The browser lets the keyboard scroll every area by itself.
      'scrollable-region-focusable': { enabled: false },
    },
  });
  expect(
    violations.map(({ id, help, nodes }) => ({ id, help, nodes: nodes.map(({ html }) => html) })),
  ).toEqual([]);
}
