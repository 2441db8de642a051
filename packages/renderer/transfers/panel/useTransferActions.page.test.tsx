/*
 * Checks that `useTransferActions` returns the same `onAction` after a rerender, although the
 * refresh function passed to it is a new one on each render.
 */
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { inWindow } from '../../testing/index.ts';
import { useTransferActions } from './useTransferActions.ts';

test('the function keeps its identity, as each row would be drawn every second otherwise', async () => {
  const { result, rerender } = await renderHook(() => useTransferActions(async () => {}), {
    wrapper: ({ children }) => inWindow(children),
  });
  const { onAction } = result.current;
  await rerender();
  expect(result.current.onAction).toBe(onAction);
});
