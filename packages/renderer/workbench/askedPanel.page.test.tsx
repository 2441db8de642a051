/*
 * Checks the two halves of following a panel: it is scrolled back into sight when content above it
 * grows, and left alone once the user has pressed a key.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AskedPanelContext } from './askedPanel.ts';
import { WorkbenchPanel } from './WorkbenchPanel.tsx';

/** A panel in a tab where so many pixels have loaded above it. */
const tab = (loaded: number) => (
  <AskedPanelContext value={{ panel: 'site-deploy', nonce: 1 }}>
    <div style={{ height: 300, overflow: 'auto' }}>
      <div>
        <div style={{ height: loaded }} />
        <WorkbenchPanel panel="site-deploy" title="Deploy a site">
          <div style={{ height: 1000 }} />
        </WorkbenchPanel>
      </div>
    </div>
  </AskedPanelContext>
);

test('the panel that was asked for stays in sight while others load, until the user acts', async () => {
  const { rerender } = await render(tab(0));
  const panel = page.getByRole('region', { name: 'Deploy a site' });
  // The panel's scroll margin leaves a gap above it, so its top is not expected at exactly 0.
  const isInSight = () => panel.element().getBoundingClientRect().top < 100;
  await expect.element(panel).toHaveFocus();
  // The nonce is still 1, so the request is not answered again; only the observed change of size
  // can scroll here.
  await rerender(tab(2000));
  await expect.poll(isInSight).toBe(true);

  // The key press ends the following. The scroller, two elements above the panel, is then set to
  // the top by hand, so the outcome does not hang on what Home does.
  await userEvent.keyboard('{Home}');
  panel.element().parentElement!.parentElement!.scrollTop = 0;
  await rerender(tab(3000));
  // Two frames later it would have been followed.
  for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
  // With 3000 pixels above it and the scroller at 0, the panel lies far below the bound of 100.
  expect(isInSight()).toBe(false);
});
