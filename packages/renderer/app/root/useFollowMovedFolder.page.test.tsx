/*
 * Feeds the hook made-up progress of a folder move and looks at the two stores it can change: the
 * open place, and the item to be shown in the list.
 */
import type { PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { answerApi } from '../../testing/index.ts';
import { soughtItemStore } from '../../window/index.ts';
import { navigationStore } from './navigation.ts';
import { useFollowMovedFolder } from './useFollowMovedFolder.ts';

test('a folder that has moved takes along who is in it, and is shown to others in its new place', async () => {
  // Holds the hook's own listener once it has subscribed, so that the test can send progress
  // itself.
  let tell: Parameters<typeof api.onPrefixMoveProgress>[0] = () => {};
  answerApi({
    onPrefixMoveProgress(listener) {
      tell = listener;
      return () => {};
    },
  });
  await renderHook(useFollowMovedFolder);
  const move = (status: string) =>
    tell({ bucketName: 'photos', sourcePrefix: 'a/', destinationPrefix: 'z/b/', status } as PrefixMoveJob);
  const sought = () => soughtItemStore.getState().item?.key;

  navigationStore.setState({ bucket: 'photos', path: 'a/july/' });
  move('running');
  move('completed');
  // From “a/july/” the moved “a/” is cut off, and “july/” is put behind “z/b/”.
  await expect.poll(() => navigationStore.getState().path).toBe('z/b/july/');
  expect(sought()).toBeUndefined();

  navigationStore.setState({ bucket: 'photos', path: '' });
  move('completed');
  expect(sought()).toBe('z/b/');
});
