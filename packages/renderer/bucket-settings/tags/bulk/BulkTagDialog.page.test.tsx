/*
 * Runs the bulk tag dialog in a real browser against a mocked `api`, from filling in the form to
 * the result of the run. The mocks are shared by the tests and set back before each one, with
 * answers that succeed for three objects unless a test queues another. `Screen` mounts the dialog
 * beside a reading of one object's tags, so that a test can also see whether that reading is taken
 * again after a run.
 */
import type { TagSample } from '@corvane/bridge/bucket-settings/tags.ts';
import type { ComponentProps } from 'react';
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
} from '../../../testing/index.ts';
import { useObjectTagging } from '../useObjectTagging.ts';
import { BulkTagDialog } from './BulkTagDialog.tsx';

/**
 * Names with a space, a plus, a percent sequence and an emoji: URL encoding or decoding on the way
 * would alter them, and the tests expect them to arrive unchanged.
 */
const keys = ['a b.txt', 'a+b.txt', 'a%20b 🌻.txt'];
const items = keys.map((key) => listedFile(key));
const dialog = page.getByRole('dialog');
const field = (name: string) => dialog.getByRole('combobox', { name, exact: true });
/**
 * The exact match matters here: "Add" would otherwise also find "Add row".
 */
const button = (name: string) => dialog.getByRole('button', { name, exact: true });
const tab = (name: string) => dialog.getByRole('tab', { name });
const changeSet = dialog.getByRole('region', { name: 'Bulk tag dry-run diff' });
/**
 * Looks in the whole page and not just the dialog, because messages about a run must also be found
 * once the dialog is closed.
 */
const shows = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible();

type Requests = typeof api.bulkTagging;
const set = vi.fn<Requests['set']>();
const merge = vi.fn<Requests['merge']>();
const clear = vi.fn<Requests['clear']>();
const onOpenChange = vi.fn();
const openTool = vi.fn();
/**
 * Stands for whatever id a run is given, as the tests only need it to be a string.
 */
const runId = expect.any(String);
const getObjectTagging = vi.fn<typeof api.getObjectTagging>();
/**
 * `truncated` together with 1000 scanned objects leads to the "more objects exist" wording that
 * the first test expects.
 */
const sample: TagSample = {
  tagKeys: ['env', 'owner'],
  valuesByKey: { env: ['live', 'dev'] },
  valueCounts: {},
  keyCounts: {},
  scanned: 1000,
  truncated: true,
};

beforeEach(() => {
  const done = { success: true, successCount: 3, failed: [] };
  // A reset also drops queued one-time answers, so a test that ends early cannot pass its answers
  // on to the next.
  for (const request of [set, merge, clear]) request.mockReset().mockResolvedValue(done);
  review.mockReset().mockResolvedValue(true);
  onOpenChange.mockReset();
  getObjectTagging.mockReset().mockResolvedValue({ success: true, tags: [] });
  answerApi({
    getObjectTagging,
    bulkTagging: { set, merge, clear, sampleBucketTags: async () => ({ success: true, ...sample }) },
  });
});

/**
 * Draws the dialog only after the first object's tags have been read, so exactly one reading has
 * been made before a test does anything.
 */
function Screen(props: Partial<ComponentProps<typeof BulkTagDialog>>) {
  const { isSuccess } = useObjectTagging({ bucketName: 'photos', key: keys[0]! });
  const given = { isOpen: true, onOpenChange, bucketName: 'photos', items, openTool, ...props };
  return isSuccess && <BulkTagDialog {...given} />;
}

test('merges tags, names what failed, and goes on with that alone', async () => {
  await render(inWindow(<Screen />));
  await shows(
    'Suggestions from 1,000 sampled objects (more objects exist); values are listed most common first.',
  );
  // No click comes first: the key field has the focus on opening. The blanks around the key are
  // expected to be gone from the change set below.
  await userEvent.keyboard(' env {Enter}');
  await field('Tag 1 value').click();
  await page.getByRole('option', { name: 'live' }).click();
  // The first Enter adds "old" without its blanks and empties the field. The second "old" is
  // already in the list, so it is not added and stays in the field.
  await field('Tag keys to remove').fill(' old ');
  await userEvent.keyboard('{Enter}old{Enter}');
  await expect.element(field('Tag keys to remove')).toHaveValue('old');
  await userEvent.clear(field('Tag keys to remove'));
  await expect.element(changeSet).toHaveTextContent('Mode: merge. Add/replace: env=live. Remove keys: old.');
  await expectAccessible(dialog.element());

  const failed = [{ key: keys[1]!, code: 'AccessDenied', error: 'No policy allows it.' }];
  merge.mockResolvedValueOnce({ success: false, successCount: 2, failed });
  await button('Merge tags on 3 objects').click();
  await shows('2 ok, 1 failed.');
  await expect
    .element(dialog.getByRole('row').last())
    .toHaveTextContent('a+b.txtAccessDeniedNo policy allows it.');
  // The first call was the reading by `Screen`. The second shows that a run makes the tags be read
  // again, even when a part of it failed.
  await expect.poll(() => getObjectTagging.mock.calls.length).toBe(2);
  await expectAccessible(dialog.element());

  await button('Try 1 again').click();
  await button('Merge tags on 1 object').click();
  await shows('Tagging complete');
  const changes = {
    runId,
    bucketName: 'photos',
    addTags: [{ key: 'env', value: 'live' }],
    removeKeys: ['old'],
  };
  // The second run carries the same changes but only the key that failed, so the form has outlived
  // the first run.
  expect(merge.mock.calls).toEqual([[{ ...changes, keys }], [{ ...changes, keys: [keys[1]] }]]);
  // The review counts two requests per object for a merge: 3 objects make 6, and the 1 left over
  // makes 2.
  expect(review.mock.calls.map(([{ usage }]) => usage)).toEqual([{ requestCount: 6 }, { requestCount: 2 }]);
});

test('says before the review what S3 would refuse, or what would be lost', async () => {
  await render(inWindow(<Screen />));
  const submit = button('Merge tags on 3 objects');
  // An untouched form has an empty row, which is no fault in itself. There is just nothing to
  // send.
  await submit.click();
  await shows('Nothing to do');

  // Two faults at once: a value without a key, and a typed removal key that was never added.
  await field('Tag 1 value').fill('live');
  await field('Tag keys to remove').fill('env');
  await submit.click();
  await shows('Every tag needs a key.');
  await shows('This key is not in the list yet. Add it, or empty the field.');
  // Of the two faulty fields the first in the page gets the focus, so the next keystrokes go into
  // the missing key.
  await expect.element(field('Tag 1 key')).toHaveFocus();

  await userEvent.keyboard('env');
  await button('Add').click();
  await expect
    .element(dialog)
    .toHaveTextContent('“env” is also among the tags to add. No object will have it afterwards.');
  // The new row takes the focus, and "env " with its trailing blank still counts as a repeat of
  // "env".
  await button('Add row').click();
  await userEvent.keyboard('env ');
  await submit.click();
  await shows('Tag key "env" is used more than once.');
  // Two rows exist by now, so eight more clicks reach the limit of ten.
  for (let row = 3; row <= 10; row++) await button('Add row').click();
  await expect.element(button('Add row (AWS cap reached)')).toBeDisabled();
  expect(review).not.toHaveBeenCalled();
});

test('replaces all tags, or clears them after a question, and keeps what is filled in until then', async () => {
  await render(inWindow(<Screen />));
  await field('Tag 1 key').fill('env');
  await tab('Set (replace)').click();
  await expect.element(field('Tag 1 key')).toHaveValue('env');
  await expect.element(changeSet).toHaveTextContent('Add/replace: env=. Remove keys: all others.');

  // A declined review must end the run before any request and leave the form as it was, so that
  // the same button can be pressed again.
  review.mockResolvedValueOnce(false);
  await button('Set tags on 3 objects').click();
  await shows('Bulk tagging canceled during cost and permission review');
  expect(set).not.toHaveBeenCalled();
  // Here the request as a whole fails, with no list of objects, so an error message appears in
  // place of a result table.
  set.mockResolvedValueOnce({ success: false, code: 'NotLoggedIn', error: 'Not logged in' });
  await button('Set tags on 3 objects').click();
  await shows('Tagging failed');
  await shows('Not logged in');
  expect(set).toHaveBeenCalledExactlyOnceWith({
    runId,
    bucketName: 'photos',
    keys,
    tags: [{ key: 'env', value: '' }],
  });

  await tab('Clear all').click();
  await expect.element(changeSet).toHaveTextContent('Add/replace: none. Remove keys: all tags.');
  await button('Clear tags on 3 objects').click();
  await shows('Clear all selected object tags?');
  // The review is answered with yes by default, so it is the question alone that holds the request
  // back here.
  expect(clear).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Clear all tags' }).click();
  await shows('3 objects updated.');
  expect(clear).toHaveBeenCalledExactlyOnceWith({ runId, bucketName: 'photos', keys });
});

test('a long run is counted and goes on without its dialog, and what failed is shown when somebody looks', async () => {
  // Keeps the listener that the app registers, so that the test can send progress itself.
  let tell: Parameters<typeof api.onBulkProgress>[0] = () => {};
  answerApi({
    onBulkProgress(listener) {
      tell = listener;
      return () => {};
    },
  });
  // Leaves the request open until the test resolves it, which keeps the run going while the dialog
  // is closed.
  const reply = Promise.withResolvers<Awaited<ReturnType<Requests['merge']>>>();
  merge.mockReturnValueOnce(reply.promise);
  const { rerender } = await render(inWindow(<Screen />));
  await field('Tag 1 key').fill('env');
  await button('Merge tags on 3 objects').click();
  await shows('0 of 3 objects');
  tell({ runId: 'of another run', done: 1 });
  // Progress is matched by run id, so the test takes the id from the request that was really sent.
  tell({ runId: merge.mock.lastCall![0].runId!, done: 2 });
  await shows('2 of 3 objects');
  await expectAccessible(dialog.element());
  await button('Continue in background').click();
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false);

  // The mocked `onOpenChange` closes nothing, so the test does what the owner of the dialog would
  // do.
  await rerender(inWindow(<Screen isOpen={false} />));
  const failed = [{ key: keys[1]!, code: 'AccessDenied', error: 'No policy allows it.' }];
  reply.resolve({ success: false, successCount: 2, failed });
  await shows('2 ok, 1 failed.');
  await page.getByRole('button', { name: 'Show failures' }).click();
  const [tool, left] = openTool.mock.lastCall!;
  // Only the failed object is handed on, so the tool opens for 1 object and not for all 3.
  expect([tool, left.items]).toEqual(['selection-tag', [items[1]]]);
  // A new `key` forces a fresh mount, as a new opening would. The result and the filled-in form
  // must then come from what the ended run left behind.
  await rerender(inWindow(<Screen key="anew" items={left.items} />));
  await shows('No policy allows it.');
  await button('Try 1 again').click();
  await expect.element(field('Tag 1 key')).toHaveValue('env');
});

test('nothing can be sent on a read-only profile, and the dialog says so', async () => {
  answerApi(readOnlyProfile);
  await render(inWindow(<Screen />));
  await shows('Read-only profile: tag editing is disabled.');
  await expect.element(button('Merge tags on 3 objects')).toBeDisabled();
  // The fields are read-only and not disabled, so they can still be focused and read.
  await expect.element(field('Tag 1 key')).toHaveAttribute('readonly');
});

test('a click beside it closes it only as long as nothing is filled in', async () => {
  await render(inWindow(<Screen />));
  await expect.element(field('Tag 1 key')).toHaveFocus();
  const clickBeside = (y: number) => userEvent.click(document.documentElement, { position: { x: 5, y } });
  await clickBeside(5);
  expect(onOpenChange).toHaveBeenCalledOnce();
  await field('Tag 1 key').fill('env');
  await clickBeside(50);
  // Still one call in total: the second click beside the dialog asked for nothing, because a key
  // had been filled in.
  expect(onOpenChange).toHaveBeenCalledOnce();
});
