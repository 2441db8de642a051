import axe from 'axe-core';
import { expect } from 'vitest';
import { untilStill } from './untilStill.ts';

/**
 * Fails when people with other eyes, hands or ears than most could not use what the page shows now, in the light or
 * the dark theme.
 */
export async function expectAccessible(part: Element = document.body): Promise<void> {
  const root = document.documentElement;
  const before = root.className;
  // The themes differ in nothing but colours, so the rest is looked at once.
  for (const theme of ['light', 'dark']) {
    root.className = theme;
    await untilStill();
    expect({ theme, faults: await faultsOf(part, theme === 'dark') }).toEqual({ theme, faults: [] });
  }
  root.className = before;
}

async function faultsOf(part: Element, onlyColors: boolean): Promise<object[]> {
  const { violations } = await axe.run(part, {
    resultTypes: ['violations'],
    ...(onlyColors && { runOnly: ['color-contrast', 'link-in-text-block'] }),
    rules: {
      // A part of the window is no whole page.
      region: { enabled: false },
      'page-has-heading-one': { enabled: false },
      // The browser lets the keyboard scroll every area by itself.
      'scrollable-region-focusable': { enabled: false },
    },
  });
  return violations.map(({ id, help, nodes }) => ({ id, help, nodes: nodes.map(({ html }) => html) }));
}
