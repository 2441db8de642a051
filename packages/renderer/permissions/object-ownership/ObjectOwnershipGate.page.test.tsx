/*
 * Checks when the ownership gate lets its children through: after ACLs were enabled with consent,
 * or when ownership cannot be read from a custom endpoint. The answers come from one `ownership`
 * variable that the enabling mock changes, so the gate sees the new state only by reading again.
 */
import type { ObjectOwnership } from '@corvane/bridge/permissions/objectOwnership.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { ObjectOwnershipGate } from './ObjectOwnershipGate.tsx';

const section = page.getByRole('region', { name: 'Object Ownership' });
const consent = page.getByRole('checkbox', {
  name: 'I understand that existing ACL grants will take effect.',
});
const enable = page.getByRole('button', { name: 'Enable ACLs' });
const editor = page.getByText('The editor');

let ownership: ObjectOwnership;
const enableBucketAcls = vi.fn<typeof api.enableBucketAcls>();
/**
 * No key is given, so a rerender with another bucket leaves it to the gate to start afresh.
 */
const gate = (bucketName: string) =>
  inWindow(<ObjectOwnershipGate bucketName={bucketName}>The editor</ObjectOwnershipGate>);

beforeEach(() => {
  ownership = 'BucketOwnerEnforced';
  // The reset also removes calls and one-time answers of an earlier test; the usual answer has to
  // be set again after it.
  enableBucketAcls.mockReset().mockImplementation(async () => {
    ownership = 'BucketOwnerPreferred';
    return { success: true, ownership };
  });
  answerApi({ getBucketOwnershipControls: async () => ({ success: true, ownership }), enableBucketAcls });
});

test('the editor comes once ACLs are enabled, which the user agrees to for each bucket', async () => {
  const { rerender } = await render(gate('photos'));
  await consent.click();
  await expect.element(enable).toBeEnabled();
  // The tick was given for `photos` and must not count for `films`, which is why the button is
  // disabled again.
  await rerender(gate('films'));
  await expect.element(enable).toBeDisabled();
  await expectAccessible();
  expect(editor.query()).toBeNull();

  await consent.click();
  const error = 'Not now.';
  // Refuses the first click only and leaves `ownership` as it was. The second click needs no new
  // tick and meets the usual answer.
  enableBucketAcls.mockResolvedValueOnce({ success: false, error });
  await enable.click();
  await expect.element(section.getByRole('alert')).toHaveTextContent(error);
  expect(editor.query()).toBeNull();
  await enable.click();
  await expect.element(editor).toBeVisible();
  await expect.element(section).toHaveTextContent('ACLs enabled — Bucket owner preferred.');
  await expect.element(section).toHaveTextContent('ACL enable request saved. Ownership status refreshed.');
  expect(enableBucketAcls).toHaveBeenLastCalledWith({ bucketName: 'films', confirm: true });
});

test('who may not see it reads which right is missing; a server that does not know it may still have ACLs', async () => {
  const error = 'Access Denied.';
  answerApi({ getBucketOwnershipControls: async () => ({ success: false, code: 'AccessDenied', error }) });
  const { unmount } = await render(gate('photos'));
  await expect.element(section.getByRole('alert')).toHaveTextContent('s3:GetBucketOwnershipControls');
  expect(editor.query()).toBeNull();
  // Removed first, so that the locators below can match only the second gate.
  await unmount();

  // The failing answer stays the same; only the endpoint differs. With the default one the gate
  // stays shut, with a custom one it shows the error and the editor as well.
  credentialsStore.setState({ endpointUrl: 'https://nas.example' });
  onTestFinished(() => {
    credentialsStore.setState({ endpointUrl: undefined });
  });
  await render(gate('photos'));
  await expect.element(editor).toBeVisible();
  await expect.element(section).toHaveTextContent(error);
});
