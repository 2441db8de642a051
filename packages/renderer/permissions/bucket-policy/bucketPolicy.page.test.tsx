/*
 * Mounts the tab and the Inspector card in a browser against a faked api, and follows edits from
 * the text field to the request and back to the screen. The variable stored plays the bucket:
 * reads return it, and a put or delete that succeeds changes it. A test sets it before opening
 * anything, because the policy is read on mounting. The stores outlive a test, so drafts are
 * cleared before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, readOnlyProfile, unsavedEdits } from '../../testing/index.ts';
import { accessEditsStore, inspectorStore } from '../../window/index.ts';
import { BucketPolicyPanel } from './BucketPolicyPanel.tsx';
import { BucketPolicyTab } from './BucketPolicyTab.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const json = page.getByRole('textbox', { name: 'Policy JSON' });
const pretty = (policy: unknown) => JSON.stringify(policy, null, 2);
/**
 * The Sid is what tells one policy from another. The indent of two spaces matters, because
 * requests and history entries are compared with these strings character by character.
 */
const policyOf = (Sid: string) => pretty({ Version: '2012-10-17', Statement: [{ Sid, Effect: 'Deny' }] });

/** What the bucket has. */
let stored: string | null;
const putBucketPolicy = vi.fn<typeof api.putBucketPolicy>();
const deleteBucketPolicy = vi.fn<typeof api.deleteBucketPolicy>();
const showTab = vi.fn();

beforeEach(() => {
  accessEditsStore.setState({ edits: [] });
  showTab.mockReset();
  // The reset also drops refusals that an earlier test queued and did not use up, so the usual
  // answer has to be given again.
  putBucketPolicy.mockReset().mockImplementation(async ({ policy }) => {
    stored = policy;
    return { success: true };
  });
  deleteBucketPolicy.mockReset().mockImplementation(async () => {
    stored = null;
    return { success: true };
  });
  answerApi({
    // Reads stored at the time of the call, so a read after a save returns the new policy.
    getBucketPolicy: async () => ({ success: true, policy: stored }),
    putBucketPolicy,
    deleteBucketPolicy,
  });
});

const openTab = () =>
  render(
    inWindow(
      <BucketPolicyTab bucketName="photos" openTool={() => {}} onClose={() => {}} showTab={showTab} />,
    ),
  );

const choose = async (picker: string, template: string) => {
  await page.getByRole('combobox', { name: picker }).click();
  await page.getByRole('option', { name: template }).click();
};

test('fills in a template once, and saves it when its placeholders are replaced', async () => {
  stored = policyOf('Old');
  await openTab();
  await expect.element(page.getByRole('textbox', { name: 'Raw JSON' })).toHaveTextContent('"Old"');
  await expectAccessible();
  await button('Edit').click();
  // Typed before the template is applied, so that the undo below has a text to return to that
  // differs from the stored one.
  await json.fill(policyOf('Typed'));
  await choose('Apply template...', 'Cross-Account Access');
  await expect.element(page.getByText('Allows another AWS account to access your bucket.')).toBeVisible();
  // The template still has its placeholders, so this press yields a fault instead of a request,
  // and the fault then disables the button.
  await button('Save Policy').click();
  await expect.element(page.getByText('Placeholders not replaced')).toBeVisible();
  await expect.element(json).toHaveAttribute('aria-invalid', 'true');
  await expect.element(button('Save Policy')).toBeDisabled();
  await expectAccessible();

  await json.click();
  // One undo takes out the whole template and brings back "Typed", not "Old".
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(json).toHaveTextContent('"Typed"');
  // Switching to 'view' takes the text field away. The draft has to survive that, as it is kept
  // outside the field.
  await button('View').click();
  await button('Edit').click();
  await expect.element(json).toHaveTextContent('"Typed"');
  expect(putBucketPolicy).not.toHaveBeenCalled();
  await button('Save Policy').click();
  await expect.element(page.getByText('Policy Updated')).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: 'Raw JSON' })).toHaveTextContent('"Typed"');
  // There is one request in all, so the press with placeholders sent none. The value of seen is
  // the policy that was read, not the one that was typed.
  expect(putBucketPolicy.mock.calls).toEqual([
    [{ bucketName: 'photos', policy: policyOf('Typed'), seen: policyOf('Old') }],
  ]);
});

test('a text that is no policy is neither saved nor replaced by the builder', async () => {
  stored = null;
  await openTab();
  // Save can be pressed here because the bucket has no policy. With one and no edits it would be
  // disabled.
  await button('Save Policy').click();
  await expect.element(page.getByText('Policy cannot be empty.')).toBeVisible();
  await json.fill('{"Version": ');
  await expect.element(page.getByText(/^Invalid JSON: /)).toBeVisible();
  await expect.element(button('Save Policy')).toBeDisabled();
  await button('Builder').hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('The builder cannot read this text.');
  // The option force skips the wait for a button that can be clicked. The text field must still be
  // there afterwards.
  await button('Builder').click({ force: true });
  await expect.element(json).toHaveTextContent('{"Version":');
  await button('Discard changes').click();
  // Discarding leaves an empty text, which the builder does accept, unlike the broken one.
  await button('Builder').click();
  await expect.element(json).not.toBeInTheDocument();
  await expect.element(button('Copy policy')).toBeDisabled();
});

test('a refused policy stays, and leads to the Block Public Access that is in the way', async () => {
  stored = null;
  await openTab();
  await choose('Apply template...', 'Public Read Access');
  // Queues a refusal for the next put alone. The two calls below differ in the end of the message:
  // the one marked account-level offers no button, the other one does.
  const refuse = (setting: string) =>
    putBucketPolicy.mockResolvedValueOnce({
      success: false,
      code: 'AccessDenied',
      error: `Not authorized because public policies are prevented by the BlockPublicPolicy setting in ${setting}.`,
    });
  const wayOn = button('Show Block Public Access');
  refuse('S3 Block Public Access (account-level)');
  await button('Save Policy').click();
  await expect.element(page.getByText(/^Block Public Access refuses/).first()).toBeVisible();
  await expect.element(wayOn).not.toBeInTheDocument();
  refuse('S3 Block Public Access');
  await button('Save Policy').click();
  await expect.element(wayOn).toBeVisible();
  // In so small a window, the toast lies above it.
  (wayOn.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  expect(showTab).toHaveBeenCalledExactlyOnceWith('public-access-block');
  // The refusal leaves the draft alone: the text of the template is still there and counts as one
  // unsaved edit.
  await expect.element(json).toHaveTextContent('"PublicReadGetObject"');
  expect(unsavedEdits()).toHaveLength(1);
  // A click through the DOM works even if something lies over the button.
  (button('Discard changes').element() as HTMLElement).click();
  await expect.element(wayOn).not.toBeInTheDocument();
});

test('deletes the policy once that is confirmed, and says there why it could not', async () => {
  stored = policyOf('Old');
  await openTab();
  await button('Delete Policy').click();
  const question = page.getByRole('dialog', { name: 'Delete bucket policy?' });
  // Only the first deletion fails. The second gets the usual answer, which empties stored.
  deleteBucketPolicy.mockResolvedValueOnce({ success: false, error: 'It is held.' });
  await question.getByRole('button', { name: 'Delete policy' }).click();
  // The error is looked for inside the dialog, since the footer does not show it while the
  // question is open.
  await expect.element(question.getByText('It is held.')).toBeVisible();
  await question.getByRole('button', { name: 'Delete policy' }).click();
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(page.getByText(/^No policy exists for this bucket/)).toBeVisible();
  expect(deleteBucketPolicy).toHaveBeenLastCalledWith({ bucketName: 'photos', seen: policyOf('Old') });
  // A deleted policy is kept in the history, with the newest entry first.
  expect(inspectorStore.getState().policyHistory[0]).toMatchObject({ text: policyOf('Old') });
});

const openCard = () => render(inWindow(<BucketPolicyPanel bucketName="photos" openFullEditor={() => {}} />));

test('the card gives a bucket its first policy, and takes it away', async () => {
  stored = null;
  await openCard();
  const none = page.getByText('No bucket policy is attached to photos.');
  await expect.element(none).toBeVisible();
  await expect.element(button('Save')).toBeDisabled();
  await choose('Insert template…', 'Require HTTPS');
  await expectAccessible();
  await button('Discard changes').click();
  await expect.element(none).toBeVisible();
  // The same template is chosen a second time, so the picker must report a choice that repeats the
  // last one.
  await choose('Insert template…', 'Require HTTPS');
  await button('Save').click();
  await expect.element(page.getByText('Policy saved')).toBeVisible();
  // A bucket without a policy is sent as seen: null.
  expect(putBucketPolicy).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ bucketName: 'photos', seen: null }),
  );
  // The first press only asks. The request goes out with Confirm.
  await button('Delete').click();
  expect(deleteBucketPolicy).not.toHaveBeenCalled();
  await button('Confirm').click();
  await expect.element(page.getByText('Policy deleted')).toBeVisible();
  await expect.element(none).toBeVisible();
});

test('each policy stands in the history once, however it was typed', async () => {
  // Cleared here because beforeEach leaves the history as it is.
  inspectorStore.setState({ policyHistory: [] });
  stored = null;
  await openCard();
  const policies = ['First', 'Second'].map(policyOf);
  for (const policy of policies) {
    // Typed on a single line, while the history is expected to hold the indented form. Equal
    // policies thus look the same there, whatever their spacing was.
    await page.getByRole('textbox').fill(JSON.stringify(JSON.parse(policy)));
    await button('Save').click();
    // Waits until the save is through, so that the second policy is not typed into the first save.
    await expect.poll(unsavedEdits).toEqual([]);
  }
  const texts = inspectorStore.getState().policyHistory.map(({ text }) => text);
  // The newest comes first: "Second", then "First".
  expect(texts).toEqual(policies.toReversed());
});

test('a policy that is saved while the user signs out leaves nothing in the history', async () => {
  stored = null;
  // The answer is held back, so that signing out falls between the request and its success.
  const answer = Promise.withResolvers<{ success: true }>();
  putBucketPolicy.mockReturnValueOnce(answer.promise);
  await openCard();
  await page.getByRole('textbox').fill(policyOf('Secret'));
  await button('Save').click();
  // Signing out before the request has left would test another case.
  await expect.poll(() => putBucketPolicy.mock.calls.length).toBe(1);
  inspectorStore.getState().clearPolicyHistory();
  credentialsStore.setState({ profileName: 'nobody' });
  answer.resolve({ success: true });
  // Waits for the end of the save. Checked any earlier, the history could be empty merely because
  // nothing had been added yet.
  await expect.poll(() => accessEditsStore.getState().saving).toEqual([]);
  expect(inspectorStore.getState().policyHistory).toEqual([]);
});

test('a read-only profile shows the policy and whom it lets in, and offers no change of it', async () => {
  answerApi(readOnlyProfile);
  const open = { Sid: 'Old', Effect: 'Allow', Principal: '*', Action: 's3:GetObject', Resource: '*' };
  stored = pretty({ Version: '2012-10-17', Statement: [open] });
  await openTab();
  await expect.element(page.getByText(/"Old" lets anyone on the internet read/)).toBeVisible();
  await expect.element(page.getByText(/^Read-only profile/)).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: 'Raw JSON' })).toHaveTextContent('"Old"');
  await expect.element(button('Delete Policy')).toBeDisabled();
  // These two are absent, not just disabled as the delete button is. The method query does not
  // wait, so it comes after the checks that do.
  for (const name of ['Edit', 'Save Policy']) expect(button(name).query()).toBeNull();
});

test('the card of a read-only profile asks for no policy where there is none', async () => {
  answerApi(readOnlyProfile);
  stored = null;
  await openCard();
  // The pattern ends right after the bucket's name, so the added hint to pick a template or paste
  // JSON would make it fail.
  await expect
    .element(page.getByText('No bucket policy is attached to'))
    .toHaveTextContent(/attached to photos\.$/);
});
