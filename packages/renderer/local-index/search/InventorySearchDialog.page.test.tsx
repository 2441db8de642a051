/*
 * Renders the index search dialog against stubbed api answers and drives it as a user would. One
 * helper sets up the answers and hands back the openTool spy, so a test can check where a click
 * leads: to a found object's folder and preview, or to the index settings.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { soughtItemStore, subscribeWindowEvent } from '../../window/index.ts';
import { InventorySearchDialog } from './InventorySearchDialog.tsx';

/**
 * Resolves to the openTool spy only after the dialog is rendered. A bucket that is not indexed
 * gets the same shape of successful answer, with both flags false.
 */
const show = (isIndexed: boolean, search = vi.fn<typeof api.inventorySearch>()) => {
  answerApi({
    inventoryIndexStatus: async () => ({
      success: true,
      status: { indexed: isIndexed, fresh: isIndexed, freshForMs: 1, updatedAt: Date.now() },
    }),
    inventoryGetBucketStats: async () => ({
      success: true,
      stats: { objectCount: 1, totalBytes: 1, byStorageClass: [] },
    }),
    inventoryListRuns: async () => ({ success: true, runs: [] }),
    inventorySearch: search,
  });
  const openTool = vi.fn();
  const dialog = (
    <InventorySearchDialog isOpen onOpenChange={() => {}} bucketName="photos" openTool={openTool} />
  );
  return render(inWindow(dialog)).then(() => openTool);
};

test('finds objects as they are typed, says what is wrong with a filter, and leads to the folder', async () => {
  // The space after the slash belongs to the key and has to survive into the display name
  // untrimmed.
  const row = { key: 'a/ b.mov', versionId: '', size: 1536, isLatest: 1, isDeleteMarker: 0 } as const;
  const search = vi.fn<typeof api.inventorySearch>(async () => ({
    success: true,
    totalMatched: 1200,
    rows: [row],
  }));
  const folders: unknown[] = [];
  const stop = subscribeWindowEvent('mirelo:show-folder', (folder) => folders.push(folder));
  const openTool = await show(true, search);
  const field = page.getByRole('searchbox', { name: 'Search the index' });
  await field.fill('mov');
  await expect.element(page.getByText('1,200 matches, the first 1 shown')).toBeVisible();
  // The first two children are the conditions for the latest version and against delete markers,
  // so the typed text comes third. Polling bridges the typing pause before the request.
  await expect
    .poll(() => search.mock.lastCall?.[0].filter)
    .toMatchObject({ kind: 'allOf', children: [{}, {}, { operator: 'contains', value: 'mov' }] });
  await expectAccessible();
  await field.fill('size > big');
  await expect.element(page.getByRole('alert')).toHaveTextContent("'big' is not a size such as 100MB");
  // An emptied field clears the fault, and the row can be chosen again.
  await field.fill('');
  await page.getByRole('button', { name: 'b.mov' }).click();
  stop();
  expect(folders).toMatchObject([{ bucket: 'photos', prefix: 'a/' }]);
  expect(soughtItemStore.getState().item).toMatchObject({ key: 'a/ b.mov' });
  const item = { key: 'a/ b.mov', displayName: ' b.mov', size: 1536 };
  expect(openTool.mock.lastCall).toMatchObject(['object-preview', { items: [item], currentPath: 'a/' }]);
});

test('leads to where a bucket is indexed', async () => {
  const openTool = await show(false);
  await page.getByRole('button', { name: 'Open Index settings' }).click();
  expect(openTool).toHaveBeenCalledWith('bucket-settings', { tab: 'index' });
});
