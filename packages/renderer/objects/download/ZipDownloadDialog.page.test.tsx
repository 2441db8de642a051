/*
 * Drives the ZIP download from the object browser, with planning and execution answered by mocks.
 * The path is the same throughout: select everything, ask for the download, wait for the plan,
 * tick the confirmation and save. The tests vary what the two requests answer and check which plan
 * id is sent in the end, so that no outdated plan can be confirmed. Before each test the mocks are
 * reset and the browser is rendered anew.
 */
import type {
  DownloadPlan,
  ExecuteDownloadReply,
  ExecuteDownloadRequest,
  PlanDownloadRequest,
} from '@corvane/bridge/transfers/multiDownload.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { regionStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { subscribeWindowEvent } from '../../window/index.ts';
import { listingOf } from '../browser/fakeBucket.ts';
import { ObjectBrowser } from '../browser/ObjectBrowser.tsx';

/**
 * The sample stops at 20 entries while `objectCount` keeps the full number, so 25 objects leave 5
 * unlisted.
 */
const planOf = (id: string, objectCount: number): DownloadPlan => ({
  id,
  objectCount,
  totalBytes: 1536,
  sample: Array.from({ length: Math.min(20, objectCount) }, (_, index) => ({
    key: `trip/${index}.jpg`,
    size: 1,
    archivePath: `trip/${index}.jpg`,
  })),
});
/**
 * The usual answer to an execution; its `objectCount` is what the toast at the end reports.
 */
const started: ExecuteDownloadReply = {
  success: true,
  jobId: 'one',
  filePath: '/home/ana/photos.zip',
  output: 'zip',
  objectCount: 25,
  totalBytes: 1536,
  started: true,
};
const plan = vi.fn<(request: PlanDownloadRequest) => ReturnType<typeof api.multiDownloadPlan>>();
const execute = vi.fn<(request: ExecuteDownloadRequest) => Promise<ExecuteDownloadReply>>();

const dialog = page.getByRole('dialog');
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Found by the start of its label only.
 */
const tick = page.getByRole('checkbox', { name: /^Confirm exact/ });

/** Checks all that the folder has, a folder and a file, and asks for it. */
async function ask(): Promise<void> {
  await page.getByRole('checkbox', { name: 'Select all loaded objects' }).click();
  // The 2 counts the selected items, not the objects inside the folder.
  await button('Download ZIP (2)').click();
}

beforeEach(async () => {
  regionStore.setState({ region: 'eu-west-1' });
  // A reset also drops one-time answers that an earlier test queued but didn't use.
  review.mockReset();
  plan.mockReset().mockResolvedValue({ success: true, plan: planOf('first', 25) });
  execute.mockReset().mockResolvedValue(started);
  answerApi({
    multiDownloadPlan: plan,
    multiDownloadExecute: execute,
    listObjectsForBucket: listingOf(() => ['notes.txt', 'trip/0.jpg']),
  });
  await render(
    inWindow(
      <div className="h-150">
        <ObjectBrowser
          bucketName="photos"
          currentPath=""
          onCurrentPathChange={() => {}}
          requestedTool={undefined}
          onToolOpened={() => {}}
        />
      </div>,
    ),
  );
});

test('a selection is looked over, confirmed once and downloaded in the background', async () => {
  await ask();
  // 1,536 bytes are 1.5 times 1,024. Labels and values run together because the text content has
  // no spaces between the elements.
  await expect.element(dialog).toHaveTextContent('Objects25Source bytes1.50 KB');
  expect(plan).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    selections: [
      { key: 'trip/', isFolder: true },
      { key: 'notes.txt', isFolder: false },
    ],
  });
  // `nth` counts from zero, so this is the twentieth and last entry of the sample.
  await expect.element(dialog.getByRole('listitem').nth(19)).toHaveTextContent('trip/19.jpg');
  await expect.element(dialog).toHaveTextContent('+5 more');
  await expect.element(button('Save ZIP')).toBeDisabled();
  await expectAccessible(dialog.element());

  // Who closes the dialog that asks where to may press again.
  execute.mockResolvedValueOnce({ success: false, error: 'User cancelled save dialog.' });
  // The focus lands on the checkbox once the plan is there, and the keys below depend on it.
  await expect.element(tick).toHaveFocus();
  // Space ticks the box and Enter sends, without a click on the button.
  await userEvent.keyboard(' {Enter}');
  // Waits for the first call, as the button was enabled before it too and would prove nothing by
  // itself.
  await expect.poll(() => execute.mock.calls.length).toBe(1);
  await expect.element(button('Save ZIP')).toBeEnabled();
  // Closing the save dialog is not a failure and shows no alert.
  expect(page.getByRole('alert').elements()).toEqual([]);

  await page.getByRole('radio', { name: 'Files in a folder' }).click();
  // The chosen output renames the dialog, and its button becomes "Choose folder".
  await expect.element(dialog).toHaveAccessibleName('Download selection into a folder');
  await button('Choose folder').click();
  await expect.element(dialog).not.toBeInTheDocument();
  // Both calls carry the same plan, and the tick held over the canceled attempt. A ZIP is sent as
  // an undefined output.
  expect(execute.mock.calls).toEqual([
    [{ planId: 'first', confirm: true, output: undefined }],
    [{ planId: 'first', confirm: true, output: 'folder' }],
  ]);
  // This download doesn't go through the review of costs.
  expect(review).not.toHaveBeenCalled();

  // The selection is cleared once the download has started.
  await expect.element(page.getByText('2 items selected')).not.toBeInTheDocument();
  await expect.element(page.getByText(/^25 objects are downloading in the background/)).toBeVisible();
  const opened = vi.fn();
  // Subscribing answers with the function that ends it, called below so that the listener doesn't
  // outlive the test.
  const end = subscribeWindowEvent('mirelo:open-transfers', opened);
  await button('Open Transfers').click();
  expect(opened).toHaveBeenCalledOnce();
  end();
});

test('it closes while it still resolves, and each opening begins anew', async () => {
  // The plan of the first opening, held back until the second opening has its own.
  const slow = Promise.withResolvers<{ success: true; plan: DownloadPlan }>();
  plan.mockReturnValueOnce(slow.promise);
  await ask();
  await expect.element(dialog).toHaveTextContent('Resolving the exact object manifest…');
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();

  plan.mockResolvedValueOnce({ success: true, plan: planOf('second', 3) });
  await button('Download ZIP (2)').click();
  // Waits for the second plan to be on show, since there is no checkbox before that.
  await expect.element(tick).not.toBeChecked();
  // The late answer belongs to a dialog that was closed, and must not replace the plan now on
  // show.
  slow.resolve({ success: true, plan: planOf('first', 25) });
  await tick.click();
  await button('Save ZIP').click();
  await expect.element(dialog).not.toBeInTheDocument();
  // Had the late answer won, the id would be "first".
  expect(execute).toHaveBeenCalledExactlyOnceWith({ planId: 'second', confirm: true, output: undefined });
});

test('what could not be resolved or has expired is resolved again in the same dialog', async () => {
  plan.mockResolvedValueOnce({ success: false, error: 'Access Denied' });
  await ask();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('Access Denied');
  // Without a plan there is nothing to confirm.
  await expect.element(tick).not.toBeInTheDocument();
  await button('Resolve again').click();

  execute.mockResolvedValueOnce({
    success: false,
    error: 'Download plan expired; review the selection again',
  });
  await tick.click();
  await button('Save ZIP').click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('Download plan expired');
  // An expired plan can't be sent again, although the box was ticked.
  await expect.element(button('Save ZIP')).toBeDisabled();
  plan.mockResolvedValueOnce({ success: true, plan: planOf('second', 2) });
  await button('Resolve again').click();
  // The tick applied to the old plan; a new one has to be confirmed by itself.
  await expect.element(tick).not.toBeChecked();
  await expect.element(dialog.getByRole('alert')).not.toBeInTheDocument();

  // Another failure leaves the plan as it is.
  execute.mockResolvedValueOnce({ success: false, error: 'photos.zip already exists.' });
  await tick.click();
  await button('Save ZIP').click();
  // The anchors make sure that the alert holds this message and nothing else.
  await expect.element(dialog.getByRole('alert')).toHaveTextContent(/^photos.zip already exists.$/);
  // One of the objects is archived, and was left out.
  execute.mockResolvedValueOnce({ ...started, objectCount: 1 });
  // Pressed again without another tick or another plan, as both outlast an ordinary failure.
  await button('Save ZIP').click();
  // The number comes from the reply, not from the plan, which had 2 objects.
  await expect.element(page.getByText(/^1 object is downloading/)).toBeVisible();
});
