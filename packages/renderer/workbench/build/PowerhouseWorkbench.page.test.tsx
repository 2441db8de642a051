/*
 * Renders the Build workspace and reads its tabs by whether they are selected, to check which one
 * it opens at, which ones it lists, and that a server other than AWS gets a notice in their place.
 * Requests reach it in both ways that it knows: as the `section` it is mounted with, and as a
 * window event while it is shown.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { interfaceModeStore, sendWindowEvent } from '../../window/index.ts';
import { PowerhouseWorkbench } from './PowerhouseWorkbench.tsx';

const subject = {
  selectedBucket: undefined,
  currentPath: '',
  request: undefined,
  onNavigate: vi.fn(),
  onOpenTool: vi.fn(),
};
/**
 * Without a section, the workspace has to choose the tab itself.
 */
const show = (section?: string) => render(inWindow(<PowerhouseWorkbench section={section} {...subject} />));
const tab = (isSelected: boolean) =>
  page
    .getByRole('tab', { selected: isSelected })
    .elements()
    .map((element) => element.textContent);

beforeEach(() => {
  // `true` replaces the whole state instead of merging, so no mode or use case of an earlier test
  // remains. All tabs are then made visible.
  interfaceModeStore.setState(interfaceModeStore.getInitialState(), true);
  interfaceModeStore.getState().showEverything();
});

test('opens at the tab that it is asked for, and again at the one that was shown last', async () => {
  const first = await show('publish');
  await expect.poll(() => tab(true)).toEqual(['Publish']);
  expect(tab(false)).toEqual(['Lakehouse', 'AI retrieval', 'Pipelines']);
  await expectAccessible();
  sendWindowEvent('mirelo:open-powerhouse', 'pipelines');
  await expect.poll(() => tab(true)).toEqual(['Pipelines']);
  await first.unmount();
  // Mounted anew without a section, so Pipelines can only come from what was kept when the event
  // switched to it.
  await show();
  expect(tab(true)).toEqual(['Pipelines']);
});

test('shows the tabs of what the user works with, and any that is asked for', async () => {
  interfaceModeStore.setState({ mode: 'essentials', useCases: ['websites'] });
  // A kept tab goes before the first visible one, so a tab kept under the profile of the test
  // before must not count here.
  credentialsStore.setState({ profileName: 'second' });
  await show();
  expect(tab(true)).toEqual(['Publish']);
  expect(tab(false)).toEqual([]);
  // This tab is hidden for the chosen use case, but is listed as long as it is the one shown.
  sendWindowEvent('mirelo:open-powerhouse', 'retrieval');
  await expect.poll(() => tab(true)).toEqual(['AI retrieval']);
});

test('says on a server of another kind that it needs AWS', async () => {
  answerApi({ compatibleEndpointAnalyze: async () => ({ success: false, error: 'unknown' }) as never });
  credentialsStore.setState({ endpointUrl: 'https://minio.example' });
  // Even a valid section brings up no tabs on such a server.
  await show('lakehouse');
  await expect.element(page.getByText('Build needs AWS')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Sign in to AWS' })).toBeVisible();
  expect(page.getByRole('tab').elements()).toEqual([]);
});
