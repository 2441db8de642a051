/*
 * Runs the restore dialog in a browser page against mocked answers. `storageClass` and
 * `restoreState` play the object's state in S3: `beforeEach` resets them, and the status read and
 * the single restore look at them when they are called, so a test can change them before opening
 * or halfway through. Tests open the dialog with `open`, work its controls by their names, and
 * then check the messages and the requests sent. Bulk restores have no default answer, so a test
 * must queue one before it starts a run.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { RestoreState } from '@corvane/bridge/bucket-settings/archive.ts';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  answerApi,
  expectAccessible,
  inWindow,
  listedFile,
  readOnlyProfile,
  review,
} from '../../testing/index.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { GlacierRestoreDialog } from './GlacierRestoreDialog.tsx';

type Glacier = Api['glacier'];
const initiateRestore = vi.fn<Glacier['initiateRestore']>();
const initiateBulkRestore = vi.fn<Glacier['initiateBulkRestore']>();
/** How each object stands with the archive, and its class now. */
const restoreState = vi.fn<() => RestoreState>();
let storageClass: string;

/**
 * Locators look the element up at each use, so these constants serve all tests and survive a
 * dialog that closes or redraws.
 */
const dialog = page.getByRole('dialog');
/**
 * Without `exact`, "Restore" would also match "Extend restored copy", as names are otherwise
 * compared by part and without regard to case.
 */
const button = (name: string) => dialog.getByRole('button', { name, exact: true });
const radio = (name: string) => dialog.getByRole('radio', { name, exact: true });
const days = dialog.getByLabelText('Keep restored copy for (days)');

beforeEach(() => {
  storageClass = 'GLACIER';
  restoreState.mockReset().mockReturnValue({ state: 'not-restored' });
  // The user agrees to each review unless a test queues a `false`.
  review.mockReset().mockResolvedValue(true);
  // `alreadyRestored` follows the state at the time of the call, which lets the same mock answer
  // for a new copy and for an extended one.
  initiateRestore.mockReset().mockImplementation(async ({ restoreMode = 'glacier', ...restore }) => ({
    success: true,
    ...restore,
    restoreMode,
    alreadyRestored: restoreState().state === 'restored',
  }));
  initiateBulkRestore.mockReset();
  const getRestoreStatus: Glacier['getRestoreStatus'] = async (object) => ({
    success: true,
    ...object,
    storageClass,
    restore: restoreState(),
  });
  answerApi({
    glacier: { getRestoreStatus, initiateRestore, initiateBulkRestore } as Partial<Glacier> as Glacier,
  });
});

/**
 * This `storageClass` is what the listing said, and hides the outer variable, which is what S3
 * says now. The two may differ on purpose.
 */
const listed = (name: string, storageClass = 'GLACIER') => listedFile(`film/${name}`, { storageClass });

/**
 * Holds the open state as a real caller does; with a fixed `true` the dialog could never be seen
 * to close.
 */
function Opened({ items }: { items: ObjectListItem[] }) {
  const [isOpen, setOpen] = useState(true);
  return (
    <GlacierRestoreDialog
      isOpen={isOpen}
      onOpenChange={setOpen}
      bucketName="archive"
      items={items}
      hiddenCount={0}
      openTool={() => {}}
    />
  );
}
const open = (...items: ObjectListItem[]) => render(inWindow(<Opened items={items} />));

test('restores one object for as many days as were typed, and takes no other number', async () => {
  await open(listed('a.mov'));
  await expect.element(radio('Standard')).toBeChecked();
  await expectAccessible(dialog.element());
  // 0 and 366 lie just outside the range, and "1e2" is refused although `Number` would read it as
  // 100.
  for (const wrong of ['7.5', '0', '366', '1e2', '']) {
    await days.fill(wrong);
    await expect.element(dialog.getByRole('alert')).toHaveTextContent(/whole number from 1 to 365 days/);
    await expect.element(button('Restore')).toBeDisabled();
  }
  await days.fill('1');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('a.mov — tier: Standard, 1 day.')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  const choice = { tier: 'Standard', days: 1, restoreMode: 'glacier' };
  expect(initiateRestore).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'archive',
    key: 'film/a.mov',
    ...choice,
  });
});

test('extends a copy of an object that has changed its class since it was listed', async () => {
  // The listing still says GLACIER. The dialog goes by the status it reads, so the request carries
  // the other mode and no days.
  storageClass = 'INTELLIGENT_TIERING';
  restoreState.mockReturnValue({ state: 'restored', expiresAt: 'Wed, 21 Oct 2026 07:28:00 GMT' });
  await open(listed('a.mov'));
  await expect.element(radio('Intelligent-Tiering')).toBeChecked();
  await expect.element(days).not.toBeInTheDocument();
  await button('Extend restored copy').click();
  await expect.element(page.getByText('Restore extended')).toBeVisible();
  expect(initiateRestore).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'archive',
    key: 'film/a.mov',
    tier: 'Standard',
    restoreMode: 'intelligent-tiering',
  });
});

// The form begins with 7 days, fewer than the 30 the copy has left, so the warning is there at
// once. Typing 30 removes it, as those days count from a slightly later moment; 28 brings the
// shortening back.
test('says when a copy would go earlier than it would by itself', async () => {
  const inDays = (days: number) => new Date(Date.now() + days * 24 * 3_600_000).toUTCString();
  restoreState.mockReturnValue({ state: 'restored', expiresAt: inDays(30) });
  await open(listed('a.mov'));
  await expect.element(dialog).toHaveTextContent('This ends the copy earlier');
  await expectAccessible(dialog.element());
  await days.fill('30');
  await expect.element(button('Extend restored copy')).toBeVisible();
  await expect.element(dialog).not.toHaveTextContent('This ends the copy earlier');
  await days.fill('28');
  await button('Shorten restored copy').click();
  await expect.element(page.getByText('Restore shortened')).toBeVisible();
});

test('offers nothing for an object that comes back already, also when that was only learned from S3', async () => {
  await open(listed('a.mov'));
  initiateRestore.mockImplementation(async () => {
    // Changed only while the request runs: the dialog first reads "not-restored" and offers the
    // button, and has to read the status again to learn of the restoration.
    restoreState.mockReturnValue({ state: 'in-progress' });
    return {
      success: false,
      code: 'RestoreAlreadyInProgress',
      error: 'Object restore is already in progress',
    };
  });
  await button('Restore').click();
  await expect.element(page.getByText('S3 is restoring “a.mov” already.')).toBeVisible();
  await expect.element(dialog).toHaveTextContent('Restoration in progress');
  await expect.element(button('Restore')).not.toBeInTheDocument();
  // Such a refusal is told as news, not as an error. The earlier waits matter here, since
  // `elements()` looks once and does not retry.
  expect(page.getByRole('alert').elements()).toEqual([]);
});

// Expedited is not offered for Intelligent-Tiering, so changing the type has to drop that choice.
// Coming back must land on Standard, or the user would pay for a tier chosen before the detour.
test('the dearest tier does not come back with the other archive type', async () => {
  await open(listed('a.mov', 'DEEP_ARCHIVE'), listed('b.mov'));
  await radio('Expedited').click();
  await expect
    .element(dialog)
    .toHaveTextContent('DEEP_ARCHIVE objects — the request will fail for 1 of 2 objects');
  await radio('Intelligent-Tiering').click();
  await expect.element(radio('Expedited')).not.toBeInTheDocument();
  await radio('Glacier / Deep Archive').click();
  await expect.element(radio('Standard')).toBeChecked();
});

test('tells which of many will be refused, and tries those again in the way that is right for them', async () => {
  // Three objects are GLACIER and two INTELLIGENT_TIERING, so the Glacier mode checked below is
  // wrong for b and c.
  await open(
    listed('a.mov'),
    listed('b.mov', 'INTELLIGENT_TIERING'),
    listed('c.mov', 'INTELLIGENT_TIERING'),
    listed('d.mov'),
    listed('e.mov'),
  );
  await expect.element(radio('Glacier / Deep Archive')).toBeChecked();
  await button('Which ones').click();
  // The text of neighbouring list items runs together without a blank.
  await expect.element(dialog.getByRole('list', { name: 'To be refused' })).toHaveTextContent('b.movc.mov');
  await expectAccessible(dialog.element());
  const refused = ['b.mov', 'c.mov'].map((name) => ({
    key: `film/${name}`,
    code: 'InvalidArgument',
    error: 'No days, please.',
  }));
  // Of the five, one is started, one extended and three failed. The one already in progress is
  // counted apart, which leaves "2 ok, 2 failed" in the message and only b and c to try again.
  initiateBulkRestore.mockResolvedValueOnce({
    success: false,
    initiatedCount: 1,
    alreadyRestoredCount: 1,
    failed: [...refused, { key: 'film/e.mov', code: 'RestoreAlreadyInProgress', error: 'It runs.' }],
  });
  await button('Restore 5 objects').click();
  await expect.element(page.getByText('2 ok, 2 failed.')).toBeVisible();
  expect(review.mock.lastCall?.[0]).toMatchObject({
    resource: 's3://archive (5 objects)',
    details: [
      '5 restore requests',
      'Retrieval tier: Standard',
      'Temporary restored copy retained for 7 days.',
      expect.stringMatching(/will fail for 2 of 5 objects\. Affected: b\.mov, c\.mov\.$/),
    ],
  });
  await expect.element(dialog).toHaveTextContent('Tier: Standard · Window: 7d · Total: 5');
  await expect.element(dialog).toHaveTextContent('1 object is being restored already');
  await expect.element(dialog.getByRole('table')).toHaveTextContent(/film\/b\.mov.*film\/c\.mov/);
  await expectAccessible(dialog.element());

  // Trying again keeps the refused objects but forgets the archive type, so the form picks the one
  // that fits the two that are left.
  await button('Try 2 again').click();
  await expect.element(radio('Intelligent-Tiering')).toBeChecked();
  // A declined review sends nothing and leaves the form as it was, ready for the next click.
  review.mockResolvedValueOnce(false);
  await button('Restore 2 objects').click();
  await expect.element(button('Restore 2 objects')).toBeEnabled();
  // Here the whole call fails, not single objects: an alert appears and the form stays, so the
  // same button can be pressed again.
  initiateBulkRestore.mockResolvedValueOnce({ success: false, code: 'NotLoggedIn', error: 'Not logged in' });
  await button('Restore 2 objects').click();
  await expect
    .element(page.getByRole('alert').filter({ hasText: 'Restore failed' }))
    .toHaveTextContent('Not logged in');
  initiateBulkRestore.mockResolvedValueOnce({
    success: true,
    initiatedCount: 2,
    alreadyRestoredCount: 0,
    failed: [],
  });
  await button('Restore 2 objects').click();
  await expect.element(page.getByText('2 new + 0 extended.')).toBeVisible();
  const keys = refused.map(({ key }) => key);
  // The first run, the one without a login and the last one; the declined review adds no call.
  expect(initiateBulkRestore).toHaveBeenCalledTimes(3);
  expect(initiateBulkRestore).toHaveBeenLastCalledWith({
    runId: expect.any(String),
    bucketName: 'archive',
    keys,
    tier: 'Standard',
    restoreMode: 'intelligent-tiering',
  });
});

test('a read-only profile can look, but restores nothing', async () => {
  answerApi(readOnlyProfile);
  await open(listed('a.mov'));
  await expect.element(dialog).toHaveTextContent('Read-only profile: restoring is disabled.');
  await expect.element(button('Restore')).toBeDisabled();
  await expect.element(days).toBeDisabled();
});
