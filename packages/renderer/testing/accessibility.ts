import axe from 'axe-core';
import { expect } from 'vitest';

/** Fails when people with other eyes, hands or ears than most could not use what the page shows now. */
export async function expectAccessible(part: Element = document.body): Promise<void> {
  // What still fades in has the contrast of its half-way colours.
  await Promise.all(document.getAnimations().map(({ finished }) => finished.catch(() => {})));
  const { violations } = await axe.run(part, {
    resultTypes: ['violations'],
    // A part of the window is no whole page.
    rules: { region: { enabled: false }, 'page-has-heading-one': { enabled: false } },
  });
  expect(
    violations.map(({ id, help, nodes }) => ({ id, help, nodes: nodes.map(({ html }) => html) })),
  ).toEqual([]);
}
