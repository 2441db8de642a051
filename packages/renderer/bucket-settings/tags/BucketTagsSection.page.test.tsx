/*
 * Drives the section in a real browser against fake bucket calls. Each test starts from a freshly
 * rendered section that has read the same two tags. One test goes through a local fault, a refusal
 * and a save, to show that edits outlive both failures. The other empties the list twice, with a
 * cancel in between, to show that nothing is sent until it is saved.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { BucketTagsSection } from './BucketTagsSection.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The spaces around “cost” and its empty value are deliberate: the last check of the first test
 * expects both to be sent back unchanged.
 */
const stored = [
  { key: 'team', value: 'a' },
  { key: ' cost ', value: '' },
];

const putBucketTagging = vi.fn<typeof api.putBucketTagging>();
const deleteBucketTagging = vi.fn<typeof api.deleteBucketTagging>();

beforeEach(async () => {
  // Answers with a copy of what was sent, so that a save leaves the section with the new list.
  putBucketTagging.mockReset().mockImplementation(async ({ tags }) => ({ success: true, tags: [...tags] }));
  deleteBucketTagging.mockReset().mockResolvedValue({ success: true, tags: [] });
  answerApi({
    getBucketTagging: async () => ({ success: true, tags: stored }),
    putBucketTagging,
    deleteBucketTagging,
  });
  await render(inWindow(<BucketTagsSection bucketName="photos" />));
  await expect.element(page.getByText('Bucket Tags (2)')).toBeVisible();
});

test('changes the tags, and keeps what was typed when they are refused', async () => {
  expect(button('Save Tags').query()).toBeNull();
  await button('Add Tag').click();
  await expect.element(page.getByText('Bucket Tags (3)')).toBeVisible();
  // Adding a row puts the focus in its key. Tab skips to the value, which leaves a value without a
  // key.
  await userEvent.keyboard('{Tab}new');
  await button('Save Tags').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Every tag needs a key.');
  await expectAccessible();
  await button('Remove tag 3').click();
  await page.getByLabelText('Tag 1 value').fill('b');

  const error = 'System tags cannot be removed.';
  // Refuses one save. The next click meets the default answer again and must succeed without
  // anything being typed anew.
  putBucketTagging.mockResolvedValueOnce({ success: false, error });
  await button('Save Tags').click();
  await expect.element(page.getByText(error).first()).toBeVisible();
  await button('Save Tags').click();
  await expect.element(page.getByText('Bucket tags updated')).toBeVisible();
  expect(button('Save Tags').query()).toBeNull();
  // `with` copies the array, so `stored` can still stand for what was seen before the edit.
  const tags = stored.with(0, { key: 'team', value: 'b' });
  expect(putBucketTagging).toHaveBeenLastCalledWith({ bucketName: 'photos', seen: stored, tags });
});

test('removes all tags, and puts them back before they are', async () => {
  const removeAll = async () => {
    await button('Remove tag 1').click();
    // The second tag moves up once the first is gone, so the same name is clicked twice.
    await button('Remove tag 1').click();
    await expect.element(page.getByText('No bucket tags.')).toBeVisible();
  };
  await removeAll();
  await button('Cancel').click();
  await expect.element(page.getByText('Bucket Tags (2)')).toBeVisible();
  await removeAll();
  await expectAccessible();
  await button('Save Tags').click();
  await expect.element(page.getByText('All bucket tags removed')).toBeVisible();
  // Once, although the tags were removed twice: the canceled round sent nothing.
  expect(deleteBucketTagging).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', seen: stored });
});
