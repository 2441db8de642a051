/*
 * Runs the whole replication section in a browser against an API that is played by three mocks.
 * The mocks share one variable that stands for the bucket: writing and deleting change it, and
 * reading answers with what it holds at that moment. So a test can follow a change through saving
 * and reading again, or put other rules there as if somebody else had changed them. Answers meant
 * for a single call stand in for refusals and slow readings, after which the shared behaviour
 * returns.
 */
import type { ReplicationRule } from '@corvane/bridge/bucket-settings/replication.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, readOnlyProfile } from '../../testing/index.ts';
import { ReplicationSection } from './ReplicationSection.tsx';

const role = 'arn:aws:iam::123456789012:role/copies';
/**
 * Has prefix and tag together under `and`, and a raw part with a setting that the other fields do
 * not show. The tests expect it to be sent back whole.
 */
const tagged: ReplicationRule = {
  id: 'raw',
  status: 'Enabled',
  priority: 2,
  filter: { and: { prefix: 'films/', tags: [{ key: 'kind', value: 'raw' }] } },
  destination: { bucket: 'arn:aws:s3:::copies', storageClass: 'GLACIER_IR' },
  raw: { ID: 'raw', Priority: 2, ReplicationTime: 15 },
};
/**
 * Has its prefix at the top instead of in a filter, no id and no priority, and a destination in
 * another partition.
 */
const old: ReplicationRule = {
  status: 'Disabled',
  prefix: 'old/',
  destination: { bucket: 'arn:aws-cn:s3:::pandas' },
  raw: { Prefix: 'old/' },
};

/** What the bucket has. */
let found: { role: string | null; rules: ReplicationRule[] };
const getBucketReplication = vi.fn<typeof api.getBucketReplication>();
const putBucketReplication = vi.fn<typeof api.putBucketReplication>();
const deleteBucketReplication = vi.fn<typeof api.deleteBucketReplication>();

beforeEach(() => {
  // A new object and a new list for each test, so that a test may push rules into it.
  found = { role, rules: [tagged, old] };
  // The bucket is looked up when the call comes, not when the mock is set up, so a second reading
  // sees what was saved in between.
  getBucketReplication.mockReset().mockImplementation(async () => ({ success: true, ...found }));
  // A change without a role keeps the one that the bucket has.
  putBucketReplication.mockReset().mockImplementation(async ({ role = found.role, rules }) => {
    // A new rule has no raw part yet and gets one here, so that it looks like any rule that was
    // read. Rules that came from a reading stay as they are.
    found = { role, rules: rules.map((rule) => ('raw' in rule ? rule : { ...rule, raw: rule })) };
    return { success: true };
  });
  // The role goes along with the last rule.
  deleteBucketReplication.mockReset().mockImplementation(async () => {
    found = { role: null, rules: [] };
    return { success: true };
  });
  answerApi({ getBucketReplication, putBucketReplication, deleteBucketReplication });
});

const show = () => render(inWindow(<ReplicationSection bucketName="films" />));
const heading = (count: number) => page.getByRole('heading', { name: `Replication Rules (${count})` });
const field = (name: string) => page.getByRole('textbox', { name });
const openForm = () => page.getByRole('button', { name: 'Add Rule' }).click();
const form = page.getByRole('form', { name: 'New Replication Rule' });
/**
 * Looked for inside the form, because the button that opens the form has the same name.
 */
const save = form.getByRole('button', { name: 'Add Rule' });
/**
 * Exact, as a name would otherwise also match as a part of a longer one.
 */
const removal = (destination: string) =>
  page.getByRole('button', { name: `Delete replication rule for ${destination}`, exact: true });

test('shows what each rule copies, and where to', async () => {
  // Has to come before the section is shown, as the first reading takes the rules from here. One
  // rule has no destination and a tag without a value, the other an empty prefix.
  found.rules.push(
    { filter: { tag: { key: 'done', value: '' } }, raw: {} },
    { filter: { prefix: '' }, destination: { bucket: 'arn:aws:s3:::all' }, raw: {} },
  );
  await show();
  // Waits for the rules to be there, since the list of elements below is taken at once and does
  // not wait.
  await expect.element(heading(4)).toBeVisible();
  const facts = page
    .getByRole('listitem')
    .elements()
    .map((card) => Array.from(card.querySelectorAll('dl > *'), ({ textContent }) => textContent));
  expect(facts).toEqual([
    ['Destination: copies', 'Storage: Glacier Instant', 'Prefix: films/', 'Tags: kind=raw'],
    ['Destination: arn:aws-cn:s3:::pandas', 'Prefix: old/'],
    ['Destination: —', 'Tags: done='],
    ['Destination: all', 'Objects: all'],
  ]);
  await expect.element(page.getByText(role)).toBeVisible();
  await expectAccessible();
});

test('adds a rule to those that the bucket has, and leaves their role alone', async () => {
  await show();
  await openForm();
  await expect.element(field('IAM Role ARN *')).toHaveValue(role);
  await expect.element(field('Destination Bucket *')).toHaveFocus();
  // The focus is in the empty destination field, so Enter submits the form from there.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Destination bucket is required');
  await expectAccessible();
  // Typed without a click, so it lands in the destination only if the focus is still there after
  // the refused submit.
  await userEvent.keyboard(' trailers ');
  await field('Prefix Filter').fill(' a/');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Replication rule added')).toBeVisible();
  await expect.element(heading(3)).toBeVisible();
  // The spaces around the bucket name are gone, but the one in the prefix stays, since a key may
  // begin with a space. "Same as source" is sent as no storage class at all.
  const added = { status: 'Enabled', destination: { bucket: 'trailers' }, filter: { prefix: ' a/' } };
  const seen = [tagged, old];
  expect(putBucketReplication).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'films',
    role: undefined,
    seen,
    rules: [...seen, added],
  });
  await expect.element(form).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'Add Rule' })).toHaveFocus();
});

test('a first rule needs a role, and stays typed in where the bucket keeps no versions', async () => {
  found = { role: null, rules: [] };
  const error = 'Bucket versioning must be enabled before configuring replication.';
  // Meant for one call. The first click on save does not use it up, because the missing role stops
  // that one before any request. The second click is refused, and the third is saved by the usual
  // mock.
  putBucketReplication.mockResolvedValueOnce({ success: false, code: 'VersioningNotEnabled', error });
  await show();
  await expect.element(page.getByText('No replication rules configured.')).toBeVisible();
  await openForm();
  await field('Destination Bucket *').fill('copies');
  await save.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('IAM Role ARN is required');
  // The space in front has to be gone in what is sent at the end.
  await field('IAM Role ARN *').fill(` ${role}`);
  await page.getByRole('combobox', { name: 'Destination Storage Class' }).click();
  await page.getByRole('option', { name: 'Deep Archive' }).click();
  await save.click();
  await expect
    .element(form.getByRole('alert'))
    .toHaveTextContent(`${error} You can enable it in the Versioning tab.`);
  await form.getByRole('button', { name: 'Cancel' }).click();
  // What was typed is still there after closing and opening the form, but the message of the
  // failed save is not.
  await openForm();
  await expect.element(form.getByRole('alert')).not.toBeInTheDocument();
  await save.click();
  await expect.element(heading(1)).toBeVisible();
  const destination = { bucket: 'copies', storageClass: 'DEEP_ARCHIVE' };
  // The role is sent this time, as the bucket had none. Nothing was seen before, so the list of
  // seen rules is empty.
  expect(putBucketReplication).toHaveBeenLastCalledWith({
    bucketName: 'films',
    role,
    seen: [],
    rules: [{ status: 'Enabled', destination, filter: { prefix: '' } }],
  });
});

test('removes one rule after the other, whatever role was typed meanwhile', async () => {
  await show();
  await openForm();
  // Never saved, so it must not slip into the removals that follow.
  await field('IAM Role ARN *').fill('another');
  await removal('copies').click();
  await expect.element(page.getByText('Replication rule removed')).toBeVisible();
  await expect.element(heading(1)).toBeVisible();
  const [change] = putBucketReplication.mock.lastCall!;
  // A removal sends the rules that are left beside those that were seen, and no role.
  expect(change).toEqual({ bucketName: 'films', role: undefined, seen: [tagged, old], rules: [old] });
  await removal('arn:aws-cn:s3:::pandas').click();
  await expect.element(page.getByText('All replication rules removed')).toBeVisible();
  // With no rule left, the configuration is deleted instead of an empty list being saved.
  expect(deleteBucketReplication).toHaveBeenCalledExactlyOnceWith({ bucketName: 'films', seen: [old] });
});

test('holds the next change until the rules were read again', async () => {
  await show();
  await openForm();
  await field('Destination Bucket *').fill('trailers');
  const answer = Promise.withResolvers<void>();
  // Set only after the form is open, which needs the first reading to be done. So this answer goes
  // to the reading that follows the removal: it hangs until the promise is resolved, and then
  // fails.
  getBucketReplication.mockImplementationOnce(async () => {
    await answer.promise;
    return { success: false, code: 'AccessDenied', error: 'Access Denied' };
  });
  await removal('copies').click();
  await expect.element(page.getByText('Replication rule removed')).toBeVisible();
  await expect.element(removal('arn:aws-cn:s3:::pandas')).toBeDisabled();
  await expect.element(save).toBeDisabled();
  answer.resolve();
  // What is shown is old by now.
  await expect.element(page.getByText('The replication rules could not be read again')).toBeVisible();
  // A failed reading does not release the form, since the next change would start from a list that
  // is out of date.
  await expect.element(save).toBeDisabled();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(heading(1)).toBeVisible();
  await save.click();
  await expect.element(heading(2)).toBeVisible();
  // The rule is added to the list as it was read after the removal, not to the two rules from the
  // start.
  expect(putBucketReplication.mock.lastCall![0].seen).toEqual([old]);
});

test('what others have changed meanwhile shows, and what was typed for the rule stays', async () => {
  await show();
  await openForm();
  await field('IAM Role ARN *').fill('mine');
  await field('Destination Bucket *').fill('trailers');
  // Stands for a change made elsewhere while the form was open. The typed role was meant to
  // replace the earlier one, so it gives way once the bucket's role is another.
  found = { role: 'theirs', rules: [old] };
  const error = 'The replication rules have changed, so nothing was saved.';
  putBucketReplication.mockResolvedValueOnce({ success: false, code: 'SettingsChanged', error });
  await save.click();
  await expect.element(heading(1)).toBeVisible();
  await expect.element(form.getByRole('alert')).toHaveTextContent(error);
  await expect.element(field('Destination Bucket *')).toHaveValue('trailers');
  // Their rules need their role.
  await expect.element(field('IAM Role ARN *')).toHaveValue('theirs');
});

test('nothing can be changed before the rules could be read, or on a read-only profile', async () => {
  // Only the first reading fails; "Try again" gets the usual answer.
  getBucketReplication.mockResolvedValueOnce({
    success: false,
    code: 'AccessDenied',
    error: 'Access Denied',
  });
  answerApi(readOnlyProfile);
  await show();
  await expect.element(page.getByText('You are not allowed to read the replication rules')).toBeVisible();
  // Without a reading there is no list to add to, so the button is not there at all. On a
  // read-only profile it is there, but disabled.
  expect(page.getByRole('button', { name: 'Add Rule' }).query()).toBeNull();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect
    .element(page.getByText('Read-only profile: changing bucket settings is disabled.'))
    .toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Add Rule' })).toBeDisabled();
  await expect.element(removal('copies')).toBeDisabled();
});
