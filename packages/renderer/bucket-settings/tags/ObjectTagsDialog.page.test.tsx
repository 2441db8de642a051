/*
 * Opens the dialog for named objects against fake calls, and checks what each save sends as `seen`
 * and as `tags`. The tests cover keyboard use, failed reads, local faults, refusals, removal, and
 * edits that are kept from one opening to the next. Saves pass through a review, which is mocked
 * to agree unless a test declines it.
 */
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { ObjectTagsDialog } from './ObjectTagsDialog.tsx';

const dialog = page.getByRole('dialog');
const field = (name: string) => dialog.getByRole('textbox', { name, exact: true });
const button = (name: string) => dialog.getByRole('button', { name, exact: true });
const tagsOf = (values: Record<string, string>): Tag[] =>
  Object.entries(values).map(([key, value]) => ({ key, value }));

const stored = tagsOf({ team: 'a', stage: '' });
const getObjectTagging = vi.fn<typeof api.getObjectTagging>();
const putObjectTagging = vi.fn<typeof api.putObjectTagging>();
const deleteObjectTagging = vi.fn<typeof api.deleteObjectTagging>();

beforeEach(() => {
  review.mockReset().mockResolvedValue(true);
  getObjectTagging.mockReset().mockResolvedValue({ success: true, tags: stored });
  // Adds a tag that nobody typed, so a test can tell the answer of S3 from the rows that were
  // sent.
  putObjectTagging.mockReset().mockImplementation(async ({ tags }) => ({
    success: true,
    tags: [...tags, { key: 'theirs', value: '' }],
  }));
  deleteObjectTagging.mockReset().mockResolvedValue({ success: true, tags: [] });
  answerApi({ getObjectTagging, putObjectTagging, deleteObjectTagging });
});

/**
 * A new `opening` changes the React key and so mounts the dialog anew, with none of its own state
 * left. What is still there after that was kept outside it.
 */
const opened = (objectKey: string, opening = 1) =>
  inWindow(
    <ObjectTagsDialog key={opening} isOpen onOpenChange={() => {}} bucketName="photos" {...{ objectKey }} />,
  );

test('saves from the keyboard alone, once, and shows what S3 has then', async () => {
  await render(opened('a.txt'));
  await expect.element(dialog).toHaveTextContent('Tags (2/10)');
  expect(button('Save Tags').query()).toBeNull();
  await button('Add').click();
  // The first Enter moves on from the key to the value instead of saving. The last two together
  // must lead to a single request.
  await userEvent.keyboard('mine{Enter}1{Enter}{Enter}');
  await expect.element(page.getByText('Object tags updated')).toBeVisible();
  // Two stored tags and “mine” make three, so the tag that the answer added is the fourth.
  await expect.element(field('Tag 4 key')).toHaveValue('theirs');
  expect(button('Save Tags').query()).toBeNull();
  expect(putObjectTagging).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    key: 'a.txt',
    seen: stored,
    tags: tagsOf({ team: 'a', stage: '', mine: '1' }),
  });
  // The fourth tag came from the answer to the save, with no second read.
  expect(getObjectTagging).toHaveBeenCalledOnce();
});

test('nothing can be saved before the tags were read', async () => {
  const denied = { success: false, code: 'AccessDenied', error: 'No policy allows it.' } as const;
  getObjectTagging.mockResolvedValueOnce(denied);
  await render(opened('a.txt'));
  // Both the permission needed and the reason given by S3 have to show.
  await expect.element(dialog).toHaveTextContent(/s3:GetObjectTagging.*No policy allows it\./);
  await expectAccessible(dialog.element());
  expect(dialog.getByRole('textbox').query()).toBeNull();
  expect(button('Add').query()).toBeNull();
  await button('Try again').click();
  await expect.element(field('Tag 1 value')).toHaveValue('a');
});

test('a value without a key is told, and so is a refusal', async () => {
  await render(opened('a.txt'));
  // The value “a” is still there, so this row is a fault and not an empty row to be dropped.
  await field('Tag 1 key').fill('');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Every tag needs a key.');
  await expectAccessible(dialog.element());
  // The missing key is found before the user is asked to review anything.
  expect(review).not.toHaveBeenCalled();

  await field('Tag 1 key').fill('b');
  // Declines one review; the save after it is agreed to again.
  review.mockResolvedValueOnce(false);
  await button('Save Tags').click();
  await expect.element(page.getByText('Tag update canceled during cost and permission review')).toBeVisible();
  expect(putObjectTagging).not.toHaveBeenCalled();

  putObjectTagging.mockResolvedValueOnce({ success: false, error: 'Access Denied' });
  // The first read is done by now, so this failure meets the read that follows the refused save.
  getObjectTagging.mockResolvedValueOnce({ success: false, error: 'No such object.', code: 'NoSuchKey' });
  await button('Save Tags').click();
  // There is no space between the two sentences because the title and the message are separate
  // elements whose texts are joined.
  await expect.element(dialog).toHaveTextContent('The tags could not be read againNo such object.');
  await expect.element(page.getByText("Couldn't change the tags of “a.txt”. Access Denied")).toBeVisible();
  // Neither the refusal nor the failed read may cost the user what was typed.
  await expect.element(field('Tag 1 key')).toHaveValue('b');
  await button('Discard changes').click();
  // The tags read at the opening are still there to go back to, although the later read failed.
  await expect.element(field('Tag 1 key')).toHaveValue('team');
  expect(dialog.getByRole('alert').query()).toBeNull();
});

test('only tags that were seen are removed, and the focus stays near', async () => {
  await render(opened('a.txt'));
  await button('Remove tag 2').click();
  // The last row was removed, so the focus goes to the row before it. Once no row is left, it goes
  // to the button that adds one.
  await expect.element(button('Remove tag 1')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Add')).toHaveFocus();
  await expect.element(dialog).toHaveTextContent('No tags on this object');
  await button('Save Tags').click();
  await expect.element(page.getByText('All object tags removed')).toBeVisible();
  // `seen` names both tags although the rows are gone, which limits the removal to what the user
  // had in view.
  expect(deleteObjectTagging).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    key: 'a.txt',
    seen: stored,
  });
  expect(putObjectTagging).not.toHaveBeenCalled();
});

test('an empty row is nothing to save, nor is what was taken back', async () => {
  getObjectTagging.mockResolvedValue({ success: true, tags: [] });
  await render(opened('a.txt'));
  await button('Add').click();
  await button('Remove tag 1').click();
  // Adding a row and taking it away again ends where it began, so there is no draft left to save.
  expect(button('Save Tags').query()).toBeNull();
  // This time the blank row stays. It counts as a draft, but saving drops it without a review.
  await button('Add').click();
  await button('Save Tags').click();
  await expect.element(dialog).toHaveTextContent('No tags on this object');
  expect(review).not.toHaveBeenCalled();
});

test('what was typed is there again for the same object, and is saved against what was seen then', async () => {
  // No other test opens this name, since the last edit made here is neither saved nor discarded.
  const { rerender } = await render(opened('edited.txt'));
  await field('Tag 1 value').fill('b');
  // From here on each read finds that “stage” was removed and “newer” added by someone else.
  getObjectTagging.mockResolvedValue({ success: true, tags: tagsOf({ team: 'a', newer: '' }) });
  await rerender(opened('edited.txt', 2));
  await expect.element(field('Tag 1 value')).toHaveValue('b');
  await expect.element(dialog).toHaveTextContent('The tags have changed since you began');
  await expectAccessible(dialog.element());
  // Waits for the call, as the click can return before the request is made, and compares just the
  // two lists.
  const saves = async (seen: Tag[], tags: Tag[]) => {
    await button('Save Tags').click();
    await expect
      .poll(() => putObjectTagging.mock.lastCall?.[0])
      .toEqual(expect.objectContaining({ seen, tags }));
  };
  // Refused, so that the draft remains for the next step.
  putObjectTagging.mockResolvedValueOnce({ success: false, error: 'Busy' });
  // The draft still counts from the old list: “stage” is in both, and “newer” in neither.
  await saves(stored, tagsOf({ team: 'b', stage: '' }));
  await button('Show the new tags').click();
  await expect.element(field('Tag 2 key')).toHaveValue('newer');
  expect(button('Show the new tags').query()).toBeNull();
  // The edit of “team” was carried over to the new list. That list is now `seen`, and “stage” is
  // not brought back.
  await saves(tagsOf({ team: 'a', newer: '' }), tagsOf({ team: 'b', newer: '' }));
  await expect.element(button('Save Tags')).not.toBeInTheDocument();

  await field('Tag 1 value').fill('c');
  // The same bucket and key at another endpoint are another object, so the “c” must not show
  // there. It is back once the first connection is.
  credentialsStore.setState({ endpointUrl: 'https://s3.example.com' });
  await rerender(opened('edited.txt', 3));
  await expect.element(field('Tag 1 value')).toHaveValue('a');
  credentialsStore.getState().resetCredentials();
  await rerender(opened('edited.txt', 4));
  await expect.element(field('Tag 1 value')).toHaveValue('c');
  await rerender(opened('other.txt', 5));
  await expect.element(field('Tag 1 value')).toHaveValue('a');
});
