/*
 * Checks the toasts that follow a feature opened from the palette, using the real catalog and the
 * real interface mode store. The toasts' own buttons are clicked to see that they change that
 * store.
 */
import { expect, test, vi } from 'vitest';
import { featureCatalog, interfaceModeStore } from '../../window/index.ts';
import { tellAfterwards } from './tellAfterwards.ts';

test('offers to show what Essentials hides, and says what to do next', () => {
  // Each call has a fresh `push` and gives back its toasts in the order they were sent.
  const toldOf = (id: string) => {
    const push = vi.fn();
    tellAfterwards(featureCatalog.find((entry) => entry.id === id)!, push);
    return push.mock.calls.map(([toast]) => toast);
  };
  interfaceModeStore.setState({ mode: 'essentials', useCases: ['files'], alwaysShow: [] });
  expect(toldOf('workspace-browse')).toEqual([]);

  const [hidden, next] = toldOf('cloudfront-invalidate');
  expect(hidden).toMatchObject({
    title: 'Websites & CDN is hidden in Essentials',
    message: 'Opened Invalidate cache from the command palette.',
    action: { label: 'Always show Websites & CDN' },
  });
  expect(next.message).toBe("Open the Manage menu on the distribution's row to continue.");
  // Shows the area for good, so the next run has only the hint left to tell.
  hidden.action.onClick();
  expect(toldOf('cloudfront-invalidate')).toEqual([next]);

  // Takes back what the click revealed. The Build workspace is offered differently: its button
  // leaves Essentials altogether.
  interfaceModeStore.setState({ alwaysShow: [] });
  const [build] = toldOf('workspace-build');
  expect(build.title).toBe('Build is hidden in Essentials');
  build.action.onClick();
  expect(interfaceModeStore.getState().mode).toBe('everything');
});
