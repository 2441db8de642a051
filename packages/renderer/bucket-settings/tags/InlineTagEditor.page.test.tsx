import type { EndpointAnalysis } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, readOnlyProfile, review } from '../../testing/index.ts';
import { InlineTagEditor } from './InlineTagEditor.tsx';
import { ObjectTagsDialog } from './ObjectTagsDialog.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const status = page.getByRole('status');
const stored = [{ key: 'team', value: 'a' }];
const photo = { bucketName: 'photos', objectKey: 'a.png' };

const getObjectTagging = vi.fn<typeof api.getObjectTagging>();
const putObjectTagging = vi.fn<typeof api.putObjectTagging>();

beforeEach(() => {
  // The store is shared by the tests, and the last one sets an endpoint in it that must not carry
  // over.
  credentialsStore.getState().resetCredentials();
  // Saves pass the review unless a test says otherwise.
  review.mockReset().mockResolvedValue(true);
  getObjectTagging.mockReset().mockResolvedValue({ success: true, tags: stored });
  putObjectTagging.mockReset().mockImplementation(async ({ tags }) => ({ success: true, tags: [...tags] }));
  answerApi({ getObjectTagging, putObjectTagging });
});

async function show() {
  const onOpen = vi.fn();
  // Counts the Escape presses that reach the pane unused. One that the form has handled arrives
  // with its default prevented and is not counted.
  const onEscape = vi.fn();
  const screen = await render(
    inWindow(
      // biome-ignore lint/a11y/noStaticElementInteractions: stands for the pane, which Escape closes
      <div onKeyDown={({ key, defaultPrevented }) => key === 'Escape' && !defaultPrevented && onEscape()}>
        <InlineTagEditor {...photo} onOpenTaggingModal={onOpen} />
      </div>,
    ),
  );
  return { ...screen, onOpen, onEscape };
}

test('changes the tags in place, and goes back to where it began', async () => {
  const { onEscape } = await show();
  await expect.element(page.getByText('team=a')).toBeVisible();
  await expect.element(status.first()).toHaveTextContent('1 tag loaded.');
  await expectAccessible();
  await button('Edit tags inline').click();
  await expect.element(page.getByLabelText('Tag 1 key')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  // The edit button is not rendered while the form is open, so it has to be mounted again before
  // it can take the focus.
  await expect.element(button('Edit tags inline')).toHaveFocus();
  expect(onEscape).not.toHaveBeenCalled();

  await button('Edit tags inline').click();
  await page.getByLabelText('Tag 1 value').fill('b');
  await button('Add tag').click();
  // Typed without a click: a new row takes the focus in its key. Its value stays empty, which is
  // why the list shows “stage=” below.
  await userEvent.keyboard('stage');
  await expectAccessible();
  await button('Save tags').click();
  await expect.element(page.getByText('stage=')).toBeVisible();
  await expect.element(page.getByText('team=b')).toBeVisible();
  await expect.element(page.getByText('2 tags saved.')).toBeVisible();
  expect(putObjectTagging).toHaveBeenCalledOnce();
});

test('takes what was typed along to the dialog', async () => {
  const { onOpen, rerender } = await show();
  await button('Edit tags inline').click();
  // Typed but not saved. The fake read goes on answering “a”, so a “b” in the dialog can come from
  // the kept edits alone.
  await page.getByLabelText('Tag 1 value').fill('b');
  await button('Edit').click();
  expect(onOpen).toHaveBeenCalledOnce();
  expect(page.getByLabelText('Edit object tags').query()).toBeNull();
  // Puts the dialog in the editor's place, as the mocked `onOpen` opens nothing by itself.
  await rerender(inWindow(<ObjectTagsDialog {...photo} isOpen onOpenChange={() => {}} />));
  await expect.element(page.getByLabelText('Tag 1 value')).toHaveValue('b');
});

test('a failed read is told, and can be tried again', async () => {
  // Fails the first read alone; the one after “Try again” gets the stored tags.
  getObjectTagging.mockResolvedValueOnce({ success: false, error: 'It is odd.', code: 'Odd' });
  await show();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Couldn’t load tags: It is odd.');
  // Without a reading there is no list to compare edits with, so editing cannot begin.
  await expect.element(button('Edit tags inline')).toBeDisabled();
  await expectAccessible();
  await button('Try again').click();
  await expect.element(page.getByText('team=a')).toBeVisible();
});

test('on a read-only profile the tags can only be looked at', async () => {
  answerApi(readOnlyProfile);
  const { onOpen } = await show();
  await expect.element(page.getByText('Read-only profile: tag editing is disabled.')).toBeVisible();
  await expect.element(page.getByText('team=a')).toBeVisible();
  await expect.element(button('Edit tags inline')).toBeDisabled();
  // The dialog stays within reach on a read-only profile, where just the inline editing is turned
  // off.
  await button('Edit').click();
  expect(onOpen).toHaveBeenCalledOnce();
});

test('says that the provider has no tags', async () => {
  // Holds no more of an analysis than this test needs, hence the cast below.
  const capabilities = { tagging: { status: 'unsupported' } };
  const analysis = { success: true, profile: { label: 'Shelf', capabilities } };
  answerApi({ compatibleEndpointAnalyze: async () => analysis as unknown as EndpointAnalysis });
  credentialsStore.setState({ endpointUrl: 'https://s3.example.com' });
  await show();
  await expect.element(page.getByText('Not supported by Shelf.')).toBeVisible();
  // The notice replaces the whole editor, including the way to the dialog.
  expect(button('Edit').query()).toBeNull();
});
