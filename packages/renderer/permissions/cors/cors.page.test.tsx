/*
 * Drives the CORS tab and the CORS card in a browser against a fake `api` that keeps the rules of
 * one bucket in `rules`. The fake put and delete write that variable and the fake read returns it,
 * so a read after a change sees the change. Everything that tests share is set back before each of
 * them, so they do not depend on their order.
 */
import type { CorsRule } from '@corvane/bridge/permissions/cors.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, readOnlyProfile, unsavedEdits } from '../../testing/index.ts';
import { accessEditsStore } from '../../window/index.ts';
import { CorsPanel } from './CorsPanel.tsx';
import { CorsTab } from './CorsTab.tsx';

const tab = <CorsTab bucketName="photos" onClose={vi.fn()} />;
const card = <CorsPanel bucketName="photos" openFullEditor={vi.fn()} />;

const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = page.getByRole('textbox', { name: 'CORS Rules JSON', exact: true });
const stored: CorsRule[] = [{ ID: 'player', AllowedMethods: ['GET'], AllowedOrigins: ['*'] }];
const wanted: CorsRule[] = [{ AllowedMethods: ['PUT'], AllowedOrigins: ['https://a.example'] }];

let rules: CorsRule[];
const putBucketCors = vi.fn<typeof api.putBucketCors>();
const deleteBucketCors = vi.fn<typeof api.deleteBucketCors>();

beforeEach(() => {
  // The store belongs to the module and outlives a rendered screen; a text left unsaved by one
  // test could otherwise turn up in the next.
  accessEditsStore.setState({ edits: [] });
  rules = stored;
  // The reset drops recorded calls and unused one-time answers, and with them the implementation,
  // which is therefore given anew.
  putBucketCors.mockReset().mockImplementation(async (change) => {
    rules = change.rules;
    return { success: true };
  });
  deleteBucketCors.mockReset().mockImplementation(async () => {
    rules = [];
    return { success: true };
  });
  // The read looks at `rules` when it is called, not when it is set up here.
  answerApi({ getBucketCors: async () => ({ success: true, rules }), putBucketCors, deleteBucketCors });
});

test('the tab shows the rules, and saves other ones once S3 takes them', async () => {
  await render(inWindow(tab));
  await expect.element(page.getByRole('textbox', { name: /Read-only/ })).toHaveTextContent('player');
  // Stored rules open the tab in view mode, where Save is not drawn at all.
  expect(button('Save CORS').query()).toBeNull();
  await button('Edit').click();
  // Valid JSON but no list, so it gets past the JSON check and fails the one for an array.
  await field.fill('{}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('must be an array of rules.');
  await expect.element(button('Save CORS')).toBeDisabled();
  await expectAccessible();

  await field.fill(JSON.stringify(wanted));
  const error = 'Found unsupported HTTP method in CORS config.';
  // Refuses one put only. The second click on Save finds the text still there and reaches the
  // implementation that stores it.
  putBucketCors.mockResolvedValueOnce({ success: false, error });
  await button('Save CORS').click();
  await expect.element(page.getByText(error).first()).toBeVisible();
  await button('Save CORS').click();
  await expect.element(page.getByText('CORS configuration updated.')).toBeVisible();
  // `seen` is what the bucket had when the edit began; the refused attempt has not changed it.
  expect(putBucketCors).toHaveBeenLastCalledWith({ bucketName: 'photos', rules: wanted, seen: stored });
  await expect.element(page.getByRole('textbox', { name: /Read-only/ })).toHaveTextContent('a.example');
  expect(unsavedEdits()).toEqual([]);
});

test('the tab deletes the rules after a question', async () => {
  await render(inWindow(tab));
  await button('Delete CORS').click();
  const question = page.getByRole('dialog');
  await expect.element(question).toHaveTextContent('permanently removes the CORS configuration for photos.');
  await question.getByRole('button', { name: 'Delete CORS' }).click();
  await expect.element(page.getByText('CORS configuration deleted.')).toBeVisible();
  await expect.element(question).not.toBeInTheDocument();
  expect(deleteBucketCors).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', seen: stored });
  // Without rules the tab falls back to edit mode, hence the label without "(Read-only)". The text
  // equals what the bucket has, so there is nothing to save.
  await expect.element(field).toHaveTextContent('[]');
  await expect.element(button('Delete CORS')).toBeDisabled();
  await expect.element(button('Save CORS')).toBeDisabled();
});

test('the card saves, discards and deletes in place', async () => {
  await render(inWindow(card));
  await field.fill('[]');
  // Needs stored rules as well as an empty list: a bucket that has none would get no such hint.
  await expect.element(page.getByText('To remove all rules, delete the CORS configuration.')).toBeVisible();
  await button('Discard changes').click();
  await expect.element(field).toHaveTextContent('player');
  await expect.element(button('Save')).toBeDisabled();
  await field.fill(JSON.stringify(wanted));
  await expectAccessible();
  await button('Save').click();
  await expect.element(page.getByText("Saved CORS for 'photos'.")).toBeVisible();

  // The first click only asks. Cancel takes the question back, so the next click asks again, and
  // nothing is sent before Confirm.
  await button('Delete').click();
  await button('Cancel').click();
  await button('Delete').click();
  expect(deleteBucketCors).not.toHaveBeenCalled();
  await button('Confirm').click();
  await expect.element(page.getByText("Removed CORS for 'photos'.")).toBeVisible();
  // The save above has made `wanted` the rules that the user has seen, so the deletion no longer
  // names `stored`.
  expect(deleteBucketCors).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', seen: wanted });
});

test.each([
  ['tab', tab],
  ['card', card],
])('the %s changes nothing on a read-only profile', async (_, screen) => {
  answerApi(readOnlyProfile);
  await render(inWindow(screen));
  await expect.element(page.getByRole('textbox')).toHaveAttribute('aria-readonly', 'true');
  await expect.element(page.getByRole('button', { name: /Delete/ })).toBeDisabled();
});
