import type { VersioningStatus } from '@corvane/bridge/bucket-settings/versions.ts';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, listedFile } from '../../testing/index.ts';
import { DeleteConfirmationDialog } from './DeleteConfirmationDialog.tsx';

const dialog = page.getByRole('dialog');
const countFiles = vi.fn<typeof api.countFiles>();
const openTool = vi.fn();

/**
 * A key that ends in "/" becomes a folder, so `ask('a/', 'b.txt')` shows one folder and one file.
 */
const ask = (...keys: string[]) =>
  render(
    inWindow(
      <DeleteConfirmationDialog
        isOpen
        onOpenChange={() => {}}
        bucketName="photos"
        currentPath="2026/"
        items={keys.map((key) => listedFile(key, { isFolder: key.endsWith('/') }))}
        openTool={openTool}
        onGone={() => {}}
      />,
    ),
  );

// Each row holds the status, the count, whether the count is complete, and the texts to expect. A
// complete 1,234 reads "1,234 files", while 10,000 that is not complete reads "more than 10,000
// files".
test.each<[VersioningStatus['status'], number, boolean, string[]]>([
  ['Enabled', 1_234, true, ['everything in it: 1,234 files.', 'can be brought back with Time Travel']],
  ['Suspended', 10_000, false, ['more than 10,000 files.', 'only versions from before that']],
  ['Disabled', 1, true, ['1 file.', 'This cannot be undone: the bucket keeps no earlier versions.']],
])(
  'with versioning %s it says how much goes, and whether it comes back',
  async (status, count, isComplete, texts) => {
    // Stays open until the test resolves it, so that the state before the answer can be looked at.
    const counted = Promise.withResolvers<Awaited<ReturnType<typeof api.countFiles>>>();
    answerApi({
      countFiles: countFiles.mockReset().mockReturnValue(counted.promise),
      getBucketVersioning: async () => ({ success: true, status, mfaDelete: 'Disabled' }),
    });
    await ask('2026/july/');
    // Nobody has to wait for it.
    await expect.element(dialog).toHaveTextContent('counting…');
    // The count is still pending at this point, and it must not hold up the button.
    await expect.element(page.getByRole('button', { name: 'Delete' })).toBeEnabled();
    counted.resolve({ success: true, count, isComplete });
    for (const text of texts) await expect.element(dialog).toHaveTextContent(text);
    await expectAccessible(dialog.element());
    const timeTravel = page.getByRole('button', { name: 'Time Travel' });
    // The link stands in the texts for "Enabled" and "Suspended"; with "Disabled" there is nothing
    // that it could lead to.
    expect(timeTravel.elements()).toHaveLength(status === 'Disabled' ? 0 : 1);
    // Only the first row goes on to click. The mock is not reset between rows, and the check below
    // wants exactly one call.
    if (status !== 'Enabled') return;
    await timeTravel.click();
    expect(openTool).toHaveBeenCalledExactlyOnceWith('time-travel', {
      bucketName: 'photos',
      currentPath: '2026/',
      items: [],
    });
  },
);

test('what cannot be found out is not made up, and files alone are not counted', async () => {
  answerApi({
    countFiles: countFiles
      .mockReset()
      .mockResolvedValue({ success: false, error: 'Denied', code: 'AccessDenied' }),
    getBucketVersioning: async () => ({ success: false, error: 'Denied' }),
  });
  // Two folders bring the plural sentence, and the failed count ends it with a period in place of
  // a number.
  const { rerender } = await ask('a/', 'b/');
  await expect.element(dialog).toHaveTextContent('Folders are deleted with everything in them.');
  await expect.element(dialog).toHaveTextContent('This cannot be undone, unless the bucket has versioning');
  expect(countFiles).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', prefixes: ['a/', 'b/'] });
  // Takes the first dialog off the page; otherwise the lookup by role would find two.
  await rerender(null);
  await ask('c.txt');
  await expect.element(dialog).toHaveTextContent('This cannot be undone');
  // Still the one call from the folders above: a file alone asks for no count.
  expect(countFiles).toHaveBeenCalledOnce();
});

test('what is still on its way to another folder cannot be deleted, and it says where to finish that', async () => {
  const findUnfinishedWork = vi.fn<typeof api.findUnfinishedWork>();
  answerApi({
    findUnfinishedWork: findUnfinishedWork.mockResolvedValue({ success: true, reason: 'Half has moved.' }),
  });
  const onTransfers = vi.fn();
  window.addEventListener('mirelo:open-transfers', onTransfers, { once: true });
  await ask('a/', 'b.txt');
  await expect.element(dialog).toHaveTextContent('Half has moved.');
  // The dialog splits its items by kind: files go as keys, folders as prefixes.
  expect(findUnfinishedWork).toHaveBeenCalledWith({
    bucketName: 'photos',
    keys: ['b.txt'],
    prefixes: ['a/'],
  });
  await expect.element(page.getByRole('button', { name: 'Delete' })).toBeDisabled();
  await expectAccessible(dialog.element());
  // The button tells the rest of the window by an event, which the listener above catches.
  await page.getByRole('button', { name: 'Open Transfers' }).click();
  expect(onTransfers).toHaveBeenCalledOnce();
});
