/*
 * Renders the panel in a browser while the answers of the app's API come from here. The variable
 * `status` stands for what is stored about the index, and `tell` for the news of a running import;
 * tests change the one and call the other to move the panel along. Both are set anew before each
 * test, so no test depends on an earlier one.
 */
import type { InventoryProgress, LocalIndexStatus } from '@corvane/bridge/local-index/inventory.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../testing/index.ts';
import { QuestionHost } from '../ui/index.ts';
import { LocalIndexPanel } from './LocalIndexPanel.tsx';

/**
 * Taken once, so that the times below keep their distance from each other.
 */
const now = Date.now();
/**
 * Three hours old, well within the day that `freshForMs` allows, which is why "3h ago" is expected
 * later.
 */
const fresh: LocalIndexStatus = {
  indexed: true,
  fresh: true,
  freshForMs: 86_400_000,
  updatedAt: now - 3 * 3_600_000,
  changedSince: false,
};
const none: LocalIndexStatus = { indexed: false, fresh: false, freshForMs: 86_400_000 };

/**
 * Read anew at each request, so the panel sees a change only when it asks again.
 */
let status: LocalIndexStatus;
let tell: (progress: Partial<InventoryProgress>) => void;
const start = vi.fn<typeof api.inventoryStartIngest>();
const clear = vi.fn<typeof api.inventoryClearBucket>();

// `mockReset` also forgets earlier calls, which would otherwise count in the next test.
beforeEach(() => {
  status = none;
  start.mockReset().mockResolvedValue({ success: true, runId: 'run' });
  // Clearing has to change the stored status too, or the panel would find the index still there
  // when it reads it again.
  clear.mockReset().mockImplementation(async () => {
    status = none;
    return { success: true, removed: 12 };
  });
  // A new set for each test, so a panel from an earlier one hears nothing.
  const listeners = new Set<(progress: InventoryProgress) => void>();
  // What a test passes comes last and replaces the usual fields, such as `phase`.
  tell = (progress) => {
    for (const hear of listeners)
      hear({ runId: 'run', bucket: 'photos', inventoryId: 'daily', phase: 'insert', ...progress });
  };
  answerApi({
    inventoryIndexStatus: async () => ({ success: true, status }),
    // Given whatever the status is, so a test that sees these numbers has also seen the panel take
    // the bucket as indexed.
    inventoryGetBucketStats: async () => ({
      success: true,
      stats: { objectCount: 1_234_567, totalBytes: 1536, byStorageClass: [] },
    }),
    inventoryListRuns: async () => ({
      success: true,
      runs: [
        {
          id: '1',
          bucket: 'photos',
          inventoryId: 'daily',
          startedAt: now,
          status: 'failed',
          prefix: '',
          error: 'The disk is full.',
        },
      ],
    }),
    // With no import running at first, the panel offers its button and not a progress bar.
    inventoryIsIngestRunning: async () => ({ success: true, running: false }),
    inventoryStartIngest: start,
    inventoryClearBucket: clear,
    // Hands back the way to stop listening, as the real subscription does for an effect to clean
    // up.
    onInventoryProgress(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    // The ORC inventory comes first so that preselecting the first one would fail the test. The
    // other names its bucket by ARN, to show that only the name is sent on.
    listBucketInventoryConfigurations: async () => ({
      success: true,
      configurations: [
        { id: 'old', destination: { bucket: 'lists', format: 'ORC' } },
        { id: 'daily', isEnabled: true, destination: { bucket: 'arn:aws:s3:::lists', format: 'CSV' } },
      ],
    }),
    getS3MetadataStatus: async () => ({ success: true, status: { configured: false } }),
  });
});

const show = () =>
  render(
    inWindow(
      <>
        <LocalIndexPanel bucketName="photos" openTool={() => {}} showTab={() => {}} />
        <QuestionHost />
      </>,
    ),
  );
/**
 * Without `exact`, a name would also match any longer one that contains it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('reads the report of an inventory in that it can read, and shows how far that is and what came of it', async () => {
  await show();
  await expect.element(page.getByText('This bucket is not indexed yet.')).toBeVisible();
  await expect.element(page.getByText('The disk is full.')).toBeVisible();
  await expectAccessible();
  await button('Index latest report').click();
  expect(start).toHaveBeenCalledWith({
    sourceBucket: 'photos',
    inventoryId: 'daily',
    destination: { bucket: 'lists', format: 'CSV' },
  });
  // Half of the work has to arrive at the bar as 50, not as 0.5.
  tell({ message: 'Downloading a.csv.gz (1/2)', fraction: 0.5, insertedRows: 5000 });
  await expect.element(page.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '50');
  await expect.element(page.getByText('5,000 rows read')).toBeVisible();
  // The status must change before the end is told, since that news makes the panel read it again.
  status = fresh;
  tell({ phase: 'done' });
  await expect.element(page.getByText('1,234,567')).toBeVisible();
  await expect.element(page.getByText('3h ago')).toBeVisible();
  await expectAccessible();

  // The question's own button has the same name, so the next step looks for it only within the
  // dialog.
  await button('Clear index').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Clear index' }).click();
  await expect.element(page.getByText('This bucket is not indexed yet.')).toBeVisible();
});

test('turns live S3 Metadata on once the user agrees to what it costs', async () => {
  const enable = vi.fn<typeof api.enableS3Metadata>(async () => ({
    success: true,
    status: { configured: true },
  }));
  const change = vi.fn<typeof api.updateS3MetadataAnnotationTable>(async () => ({
    success: true,
    status: { configured: true, annotationTable: { state: 'ENABLED' } },
  }));
  answerApi({ enableS3Metadata: enable, updateS3MetadataAnnotationTable: change });
  // Serves both questions, as each is confirmed by a button with this name.
  const agree = () => page.getByRole('alertdialog').getByRole('button', { name: 'Enable' }).click();
  await show();
  await button('Enable').click();
  await expect.element(page.getByText('AWS bills their updates, storage and upkeep')).toBeVisible();
  // The first click may only ask; nothing that costs money is sent before the user agrees.
  expect(enable).not.toHaveBeenCalled();
  // Set before agreeing, so that a later reading finds live metadata turned on and the switch for
  // the annotation table can appear.
  answerApi({ getS3MetadataStatus: async () => ({ success: true, status: { configured: true } }) });
  await agree();
  await page.getByRole('switch', { name: 'Annotation table' }).click();
  await agree();
  // The call follows the click only after a moment, so it is polled for. Comparing the whole list
  // also shows that it was made just once.
  await expect
    .poll(() => change.mock.calls)
    .toEqual([[{ bucketName: 'photos', enabled: true, confirm: true }]]);
  expect(enable.mock.calls[0]).toEqual([{ bucketName: 'photos', confirm: true }]);
});

// Each case changes one field of a fresh index, so the notice can only come from that field.
test.each([
  [{ fresh: false }, 'The index is more than a day old.'],
  [{ changedSince: true }, 'Corvane has changed objects in this bucket since this report was made.'],
  [{ prefix: 'raw/' }, 'The inventory lists only objects whose keys begin with'],
])('says when folders are read from S3 all the same: %o', async (more, text) => {
  // Has to be set before the panel is shown, which reads the status as it appears.
  status = { ...fresh, ...more };
  await show();
  await expect.element(page.getByText(text)).toBeVisible();
});
