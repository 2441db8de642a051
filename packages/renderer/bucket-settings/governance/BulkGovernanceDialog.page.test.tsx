/*
 * Drives the bulk dialog in a browser against a faked API, from the inspection through review and
 * confirmation to the outcome. Before each test the mocks go back to answers that succeed; a test
 * then sets `found` before it shows the dialog, or queues one different answer. The faked
 * inspection numbers its versions by call, so the targets of a write tell which inspection they
 * were taken from.
 */
import type { GovernanceFailure, GovernedObject } from '@corvane/bridge/bucket-settings/governance.ts';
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
import { BulkGovernanceDialog } from './BulkGovernanceDialog.tsx';

type Requests = typeof api.bulkObjectGovernance;

const dialog = page.getByRole('dialog');
const button = (name: string) => dialog.getByRole('button', { name, exact: true });
const field = (name: string) => dialog.getByLabelText(name, { exact: true });
const tab = (name: string) => dialog.getByRole('tab', { name });

/** What the inspection finds; the version goes up with each, as if somebody wrote the objects in between. */
let found: Partial<GovernedObject>;
const preview = vi.fn<Requests['preview']>();
const applyMetadata = vi.fn<Requests['applyMetadata']>();
const setRetention = vi.fn<Requests['setRetention']>();
const onOpenChange = vi.fn();

beforeEach(() => {
  found = {};
  // Stands for a user who agrees when he is asked; a test that needs a refusal queues `false`.
  review.mockReset().mockResolvedValue(true);
  // The first inspection gives `v1` and the second `v2`, as the call in progress is already
  // counted. `found` is spread last, so it overrides these fields in every object.
  preview.mockReset().mockImplementation(async ({ targets }) => ({
    success: true,
    objects: targets.map((key) => ({
      key: String(key),
      versionId: `v${preview.mock.calls.length}`,
      eTag: `"${key}"`,
      size: 1,
      metadata: {},
      eligibleForMetadataRewrite: true,
      ...found,
    })),
    failed: [],
    warnings: [],
  }));
  // One answer serves both writes, because each is given `targets` and reports how many it
  // changed.
  const succeed = async ({ targets }: { targets: unknown[] }) => ({
    success: true,
    successCount: targets.length,
    failed: [],
    note: '',
  });
  applyMetadata.mockReset().mockImplementation(succeed);
  setRetention.mockReset().mockImplementation(succeed);
  onOpenChange.mockReset();
  answerApi({
    bulkObjectGovernance: { preview, applyMetadata, setRetention } as Partial<Requests> as Requests,
  });
});

/**
 * Goes up with each render, so that no two openings hand the same `requestedAt` to the inspection.
 */
let openings = 0;
const show = (...keys: string[]) => {
  const items = keys.map((key) => listedFile(key, key === 'old' ? { storageClass: 'GLACIER' } : {}));
  return render(
    inWindow(
      <BulkGovernanceDialog
        isOpen
        bucketName="photos"
        requestedAt={++openings}
        {...{ items, onOpenChange, openTool: () => {} }}
      />,
    ),
  );
};
/**
 * What a write has to send for these keys. The ETag must match the faked inspection, which puts
 * the key in double quotes.
 */
const targetsOf = (version: string, ...keys: string[]) =>
  keys.map((key) => ({ key, versionId: version, expectedETag: `"${key}"` }));

test('changes metadata as they were inspected, names what failed, and tries only that again', async () => {
  // Applies to all four objects, hence "Locked now: 4 objects" in the review.
  found = { legalHold: 'ON' };
  await show('a', 'b', 'c', 'old');
  await expect.element(dialog).toHaveTextContent('4 ready');
  // As when the user comes back from another window.
  window.dispatchEvent(new Event('visibilitychange'));
  // The inspection is complete by now, so it is the untouched form that holds the review back.
  await expect.element(button('Review changes')).toBeDisabled();
  // Broken JSON leaves the button enabled: the fault is reported on submitting, and the focus then
  // goes to the field.
  await field('Bulk custom metadata JSON').fill('{"team": }');
  await button('Review changes').click();
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent('Invalid metadata JSON: Unexpected token');
  await expect.element(field('Bulk custom metadata JSON')).toHaveFocus();
  await field('Bulk custom metadata JSON').fill('{"team": "x"}');
  await button('Review changes').click();
  for (const text of [
    'merge metadata on 4 object version(s)',
    'Locked now: 4 objects',
    'Archived: 1 object.',
  ])
    await expect.element(dialog).toHaveTextContent(text);
  await expectAccessible(dialog.element());

  // An edit after the review takes the review away, and with it the button that confirms. Enter in
  // the field then submits the form and brings both back.
  await field('Cache-Control override').fill('no-cache');
  expect(button('Confirm bulk change').query()).toBeNull();
  await userEvent.keyboard('{Enter}');
  const failures: GovernanceFailure[] = [
    { key: 'b', code: 'PreconditionFailed', error: 'Object changed after preview' },
    { key: 'c', code: 'TagsNotKept', error: 'Its tags may be lost' },
  ];
  // Object c was written but lost its tags, so it counts as changed: 2 + 1 gives "Changed 3", and
  // b alone is left as "Not changed 1".
  applyMetadata.mockResolvedValueOnce({ success: false, successCount: 2, failed: failures, note: '' });
  await button('Confirm bulk change').click();
  await expect.element(dialog).toHaveTextContent(/Changed3Not changed1.*Object changed after preview/);
  await expectAccessible(dialog.element());
  const patch = { mode: 'merge', userMetadata: { team: 'x' }, cacheControl: 'no-cache' };
  const run = { runId: expect.any(String), bucketName: 'photos', patch, confirm: true };
  // All four targets still have `v1`, so the return to the window did not cause another
  // inspection.
  expect(applyMetadata).toHaveBeenLastCalledWith({ ...run, targets: targetsOf('v1', 'a', 'b', 'c', 'old') });

  // The draft is still marked as submitted, so the review comes back as soon as b is inspected
  // again, without a click on "Review changes".
  await button('Try 1 again').click();
  await button('Confirm bulk change').click();
  await expect.element(page.getByText('Bulk governance complete')).toBeVisible();
  expect(applyMetadata).toHaveBeenLastCalledWith({ ...run, targets: targetsOf('v2', 'b') });
  expect(applyMetadata).toHaveBeenCalledTimes(2);
  // One inspection for the opening and one for the second try.
  expect(preview).toHaveBeenCalledTimes(2);
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false);
});

test('a Compliance lock is set only after its end was read, and never by a second click', async () => {
  await show('a', 'b');
  await tab('Retention').click();
  // Ticked before the mode becomes Compliance. The request at the end must still say `false`, so
  // the tick may not carry over to such a lock.
  await dialog.getByText('Use s3:BypassGovernanceRetention').click();
  await dialog.getByRole('combobox').click();
  await page.getByRole('option', { name: 'Compliance' }).click();
  await field('Bulk retention date').fill('2001-01-01T12:00');
  await button('Review changes').click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('Choose a date in the future.');
  await field('Bulk retention date').fill('2098-03-01T12:00');
  // The first click puts the confirming button where this one was, and the second click lands on
  // it. That one must be ignored, which the untouched `review` mock proves below.
  await button('Review changes').dblClick();
  await expect
    .element(dialog)
    .toHaveTextContent(/these 2 versions until Saturday, March 1, 2098 at 12:00.PM/);
  await expect.element(dialog).toHaveTextContent('Nobody can take this lock back or shorten it');
  expect(review).not.toHaveBeenCalled();

  // When the user declines, nothing may be sent, and the button must be ready for another attempt.
  review.mockResolvedValueOnce(false);
  await button('Confirm bulk change').click();
  await expect.element(button('Confirm bulk change')).toBeEnabled();
  expect(setRetention).not.toHaveBeenCalled();
  // This failure names no objects, so it is shown as a refusal of the whole run beside the form,
  // not as an outcome.
  setRetention.mockResolvedValueOnce({ success: false, code: 'NotLoggedIn', error: 'Not logged in' });
  await button('Confirm bulk change').click();
  await expect.element(dialog).toHaveTextContent('Bulk governance failedNot logged in');
  // Exactly one call, because the declined attempt sent none. The date field has no time zone and
  // `new Date` reads such a text as local time, so the expected instant is right wherever the test
  // runs.
  expect(setRetention).toHaveBeenCalledExactlyOnceWith({
    runId: expect.any(String),
    bucketName: 'photos',
    targets: targetsOf('v1', 'a', 'b'),
    confirm: true,
    mode: 'COMPLIANCE',
    retainUntilDate: new Date('2098-03-01T12:00').toISOString(),
    bypassGovernanceRetention: false,
  });
});

test('an inspection that was refused says why, and can be tried again', async () => {
  const refusal = { success: false, code: 'Error', error: 'Select between 1 and 1,000 objects' } as const;
  // Queued for one call only, so "Try again" gets the usual answer that succeeds.
  preview.mockResolvedValueOnce(refusal);
  await show('a');
  await expect.element(dialog.getByRole('alert')).toHaveTextContent(refusal.error);
  await field('Cache-Control override').fill('no-cache');
  // The form is complete, but without inspected objects there are no versions to bind the change
  // to.
  await expect.element(button('Review changes')).toBeDisabled();
  await button('Try again').click();
  await expect.element(button('Review changes')).toBeEnabled();
});

test('objects that are too large for new metadata are named, and can still be locked', async () => {
  found = { eligibleForMetadataRewrite: false };
  await show('film.mov');
  await field('Cache-Control override').fill('no-cache');
  await expect.element(dialog).toHaveTextContent('film.mov: Larger than 5.00 GB');
  await expect.element(button('Review changes')).toBeDisabled();
  await tab('Legal hold').click();
  // Size matters only when metadata is rewritten, so the same object is no obstacle on this tab.
  await expect.element(button('Review changes')).toBeEnabled();
});

test('nothing is locked in a bucket without versions', async () => {
  // Spreading copies a property even when its value is `undefined`, which is how this takes the
  // version away from the defaults.
  found = { versionId: undefined };
  await show('a');
  await tab('Legal hold').click();
  await expect.element(dialog).toHaveTextContent('This bucket has no versions, and so no Object Lock.');
  await expect.element(button('Review changes')).toBeDisabled();
});

test('nothing can be changed on a read-only profile', async () => {
  answerApi(readOnlyProfile);
  await show('a');
  await tab('Legal hold').click();
  await expect.element(dialog).toHaveTextContent('Read-only profile');
  // Reading goes on as usual: the object was inspected, and only the change is blocked.
  await expect.element(dialog).toHaveTextContent('1 ready');
  await expect.element(button('Review changes')).toBeDisabled();
});
