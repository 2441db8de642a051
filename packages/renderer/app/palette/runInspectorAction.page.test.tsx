/*
 * Runs the Inspector's palette actions against the real `inspectorStore`, with a made-up context
 * and an answered clipboard call. The tests set the store's state themselves, since it is shared
 * between them, and then read the toasts, the navigation and the store. Within a test the steps
 * build on each other, so their order matters.
 */
import { expect, test, vi } from 'vitest';
import { answerApi } from '../../testing/index.ts';
import { inspectorStore } from '../../window/index.ts';
import type { PaletteContext } from './paletteContext.ts';
import { runInspectorAction } from './runInspectorAction.ts';

/**
 * Supplies only the fields that the function under test reads, hence the cast. `given` is spread
 * last and can also set a field to undefined, as the case without a bucket does.
 */
function contextWith(given: Partial<PaletteContext> = {}) {
  const push = vi.fn();
  const onNavigateWorkspace = vi.fn(async () => true);
  const context = {
    currentWorkspace: 'browse',
    selectedBucket: 'photos',
    push,
    onNavigateWorkspace,
    ...given,
  };
  return { push, onNavigateWorkspace, context: context as unknown as PaletteContext };
}

test('copies the whole address of the selected object and shows its start', async () => {
  const writeClipboardText = vi.fn(async () => {});
  answerApi({ writeClipboardText });
  const { context, push } = contextWith();
  // Without an object the copy ends in a toast and must not reach the clipboard; the exact count
  // further down would notice if it did.
  inspectorStore.setState({ selectedObjectKey: undefined });
  await runInspectorAction({ kind: 'inspector', action: 'copy-uri' }, context);
  expect(push).toHaveBeenLastCalledWith(expect.objectContaining({ title: 'No object selected' }));

  // The key has 104 characters and the prefix "arn:aws:s3:::photos/" has 20, so the address of 124
  // is over the 80 that the toast shows.
  const key = `${'a'.repeat(100)}.txt`;
  inspectorStore.setState({ selectedObjectKey: key });
  await runInspectorAction({ kind: 'inspector', action: 'copy-arn' }, context);
  const arn = `arn:aws:s3:::photos/${key}`;
  expect(writeClipboardText).toHaveBeenCalledExactlyOnceWith(arn);
  expect(push).toHaveBeenLastCalledWith({
    variant: 'success',
    title: 'ARN copied',
    message: `${arn.slice(0, 80)}…`,
  });

  // From here on the clipboard refuses, which must end in an error toast and not in a rejected
  // promise.
  writeClipboardText.mockRejectedValue(new Error('Busy'));
  await runInspectorAction({ kind: 'inspector', action: 'copy-uri' }, context);
  expect(push).toHaveBeenLastCalledWith(expect.objectContaining({ title: 'Copy failed' }));
});

test('the Inspector opens in Browse from elsewhere, and there it is switched', async () => {
  const toggle = { kind: 'inspector', action: 'toggle' } as const;
  const { context } = contextWith();
  const elsewhere = contextWith({ currentWorkspace: 'home' });
  // The tab is set to the one after which cycling begins again at 'acl'.
  inspectorStore.setState({ open: true, permissionsTab: 'cors' });

  await runInspectorAction(toggle, elsewhere.context);
  expect(elsewhere.onNavigateWorkspace).toHaveBeenCalledWith('browse');
  // The pane was already open, but not in sight from Home, so switching it means showing it.
  expect(inspectorStore.getState().open).toBe(true);
  await runInspectorAction(toggle, context);
  expect(inspectorStore.getState().open).toBe(false);

  await runInspectorAction({ kind: 'inspector', action: 'cycle-permissions' }, context);
  // The toggle before has closed the pane; cycling opens it again and moves on by one tab.
  expect(inspectorStore.getState()).toMatchObject({ open: true, permissionsTab: 'acl' });
  await runInspectorAction({ kind: 'inspector', action: 'permissions-tab', tab: 'pab' }, context);
  expect(inspectorStore.getState().permissionsTab).toBe('pab');

  const nowhere = contextWith({ selectedBucket: undefined });
  // The answer is false even though Browse is opened, because the Inspector was not shown.
  expect(await runInspectorAction(toggle, nowhere.context)).toBe(false);
  expect(nowhere.push).toHaveBeenCalledWith(expect.objectContaining({ title: 'Select a bucket' }));
});
