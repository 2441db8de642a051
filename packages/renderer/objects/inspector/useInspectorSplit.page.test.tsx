/*
 * Checks in a real browser page that useInspectorSplit keeps two separate ratios and switches
 * between them with the policy layout.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { renderHook } from 'vitest-browser-react';
import { inWindow } from '../../testing/index.ts';
import { inspectorStore } from '../../window/index.ts';
import { useInspectorSplit } from './useInspectorSplit.ts';

test('the policy workspace has a width of its own, and the list gets back what it had', async () => {
  const { innerWidth, innerHeight } = window;
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  // The policy's own ratio is used only from 760 pixels of width, so 1280 leaves the layout alone
  // to decide.
  await page.viewport(1280, 800);
  inspectorStore.setState({ ...inspectorStore.getInitialState(), permissionsTab: 'policy' });
  const { result, act } = await renderHook(useInspectorSplit, {
    wrapper: ({ children }) => inWindow(children),
  });
  const ratios: number[] = [];
  const drag = (ratio: number) => act(() => result.current[1](ratio));
  const toggle = () => act(() => inspectorStore.getState().togglePolicyLayout());
  const note = () => void ratios.push(result.current[0]);
  await drag(0.7);
  await toggle();
  note();
  await drag(0.4);
  await toggle();
  note();
  await toggle();
  note();
  // 0.35 is the policy's ratio before any drag, 0.7 the list's after leaving the policy layout,
  // and 0.4 the policy's on return.
  expect(ratios).toEqual([0.35, 0.7, 0.4]);
});
