/*
 * Mounts the policy workspace in a real browser with stubbed API answers and checks what becomes
 * of a bucket's policy on its way through panel and editor. The stores for credentials, the
 * Inspector and unsaved edits live outside the components, so they are put back for each test
 * before `open` renders anything. One test restores a snapshot and undoes it, one lets the first
 * read fail, and one changes the width to see the two panes stack and split.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, unsavedEdits } from '../../testing/index.ts';
import { accessEditsStore, inspectorStore } from '../../window/index.ts';
import { PolicyWorkspace } from './PolicyWorkspace.tsx';

/**
 * The `Sid` is the word by which the tests recognise the bucket's own policy in the editor, and
 * the single entry gives the "1 statement" that the validation reports.
 */
const Statement = [{ Sid: 'Web', Effect: 'Allow', Principal: { AWS: '111122223333' }, Action: 's3:*' }];
const policy = JSON.stringify({ Version: '2012-10-17', Statement });
const editor = page.getByRole('textbox', { name: 'Bucket policy JSON' });

// Without an endpoint, a snapshot pushed without one belongs to the current connection. Edits are
// emptied when a test ends, or the text it restored would still count as unsaved in the next.
beforeEach(() => {
  credentialsStore.setState({ endpointUrl: undefined });
  inspectorStore.setState({ policyHistory: [] });
  answerApi({ getBucketPolicy: async () => ({ success: true, policy }) });
  onTestFinished(() => accessEditsStore.setState({ edits: [] }));
});

/** At the window's right edge, where the Inspector is. */
async function open(width = 800) {
  // The viewport is wider than each width under test, so the wrapper alone decides which layout
  // the container queries choose.
  await page.viewport(1280, 900);
  const { container } = await render(
    inWindow(
      <div className="ml-auto flex h-screen flex-col" style={{ width }}>
        <PolicyWorkspace bucketName="photos" onClose={() => {}} openFullEditor={() => {}} />
      </div>,
    ),
  );
  // The sized wrapper is handed back so that a test can change its width without rendering again.
  return container.firstElementChild as HTMLElement;
}

test('a policy that the bucket had on this server comes back into the editor', async () => {
  // Only the first of these three has both this bucket and no endpoint, hence "1 saved snapshot"
  // further down. The others differ in one of the two.
  const { pushPolicySnapshot } = inspectorStore.getState();
  pushPolicySnapshot({ bucket: 'photos', text: '{"Version":"old"}' });
  pushPolicySnapshot({ bucket: 'photos', endpoint: 'https://nas.example', text: 'of another server' });
  pushPolicySnapshot({ bucket: 'films', text: 'of another bucket' });
  await open();
  await expect.element(page.getByText('Valid policy structure (1 statement).')).toBeVisible();
  // What was there before the editor can be brought back in it.
  await expect.element(editor).toHaveTextContent('Web');
  await expectAccessible();

  // The section starts closed at the panel's lower edge. A ratio of 1 demands that opening it
  // scrolls the text wholly into view.
  await page.getByRole('button', { name: 'History' }).click();
  await expect.element(page.getByText('1 saved snapshot')).toBeInViewport({ ratio: 1 });
  await page.getByRole('button', { name: 'Restore' }).click();
  await expect.element(page.getByText('Snapshot loaded')).toBeVisible();
  expect(unsavedEdits()).toEqual(['{\n  "Version": "old"\n}']);
  await expect.element(page.getByText('Policy must include at least one Statement.')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Save', exact: true })).toBeDisabled();

  // The click moves the focus from the panel into the editor, where the undo key has to arrive.
  // Once the text is again what was read, no unsaved edit may remain.
  await editor.click();
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(editor).toHaveTextContent('Web');
  expect(unsavedEdits()).toEqual([]);

  // Clearing takes one snapshot of the three and leaves those of the other server and the other
  // bucket, so two stay in the store.
  await page.getByRole('button', { name: 'Clear' }).click();
  await expect.element(page.getByText('Saved policies for this bucket will appear here.')).toBeVisible();
  expect(inspectorStore.getState().policyHistory).toHaveLength(2);
});

test('nothing can be restored or saved before the policy was read', async () => {
  // A matching snapshot is needed for a Restore button to exist at all; that it is disabled then
  // comes from the failed read.
  inspectorStore.getState().pushPolicySnapshot({ bucket: 'photos', text: policy });
  answerApi({ getBucketPolicy: async () => ({ success: false, code: 'AccessDenied', error: 'No' }) });
  await open();
  await expect.element(page.getByText('You are not allowed to read the bucket policy')).toBeVisible();
  await expect.element(page.getByText('The bucket policy has not been read.')).toBeVisible();
  await page.getByRole('button', { name: 'History' }).click();
  await expect.element(page.getByRole('button', { name: 'Restore' })).toBeDisabled();
  expect(page.getByRole('button', { name: 'Save', exact: true }).query()).toBeNull();
});

test('the editor stands below what is known of the bucket where there is no room beside it', async () => {
  const inspector = await open(399);
  await expect.element(editor).toBeVisible();
  const { bottom } = page
    .getByRole('button', { name: 'Object', exact: true })
    .element()
    .getBoundingClientRect();
  expect(editor.element().getBoundingClientRect().top).toBeGreaterThan(bottom);
  expect(page.getByRole('separator').elements()).toEqual([]);
  // 399 pixels is just below the 400 at which the grid gets its columns. Only the style changes
  // here, so the separator has to appear through CSS, without a new render.
  inspector.style.width = '400px';
  await expect.element(page.getByRole('separator')).toHaveAttribute('aria-valuenow', '38');
  // The height that is left is the text's, and not its title's.
  const title = page.getByText('Bucket policy JSON').element().getBoundingClientRect();
  expect(editor.element().getBoundingClientRect().top - title.bottom).toBeLessThan(20);
});
