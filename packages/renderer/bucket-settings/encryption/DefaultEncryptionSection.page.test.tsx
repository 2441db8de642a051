/*
 * Plays the whole way of a default encryption through the rendered section: read, edit, review,
 * save, and read again. The two bridge calls are mocks that the setup resets; the read answers
 * with a KMS encryption unless a test queues something else, while the change has no answer of its
 * own, so a test that saves must queue one. The review is a mock too and agrees by default.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, readOnlyProfile, review } from '../../testing/index.ts';
import { DefaultEncryptionSection } from './DefaultEncryptionSection.tsx';

/**
 * The name must match as a whole, so 'Edit' does not find a button that merely has it in its name.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const current = page.getByTestId('default-encryption-current');
const kms = { algorithm: 'aws:kms', kmsKeyId: 'alias/films', bucketKeyEnabled: true };

const getBucketEncryption = vi.fn<Api['getBucketEncryption']>();
const putBucketEncryption = vi.fn<Api['putBucketEncryption']>();

beforeEach(() => {
  // `mockReset` also drops answers that an earlier test queued and did not use.
  getBucketEncryption.mockReset().mockResolvedValue({ success: true, encryption: kms });
  putBucketEncryption.mockReset();
  review.mockReset().mockResolvedValue(true);
  answerApi({ getBucketEncryption, putBucketEncryption });
});

const open = () => render(inWindow(<DefaultEncryptionSection bucketName="films" />));

/**
 * The options exist only once the field is open, so it takes two clicks.
 */
async function choose(type: string) {
  await page.getByLabelText('Encryption type').click();
  await page.getByRole('option', { name: type }).click();
}

test('changes the encryption after the review, and keeps what was chosen until S3 has taken it', async () => {
  await open();
  await expect.element(current).toHaveTextContent('SSE-KMS (AWS KMS keys) · key alias/films · Bucket Key on');
  await button('Edit').click();
  await expect.element(page.getByLabelText('Encryption type')).toHaveFocus();
  await page.getByLabelText('S3 Bucket Key').click();
  await expectAccessible();

  // First the review is declined, for this one time; the default, to agree, holds again for the
  // saves that follow.
  review.mockResolvedValueOnce(false);
  await button('Save encryption').click();
  // Waits until the attempt is over. Without that, the check that nothing was sent could pass
  // merely because it came too early.
  await expect.element(button('Save encryption')).toBeEnabled();
  expect(review).toHaveBeenLastCalledWith(
    expect.objectContaining({
      resource: 's3://films default encryption',
      permissions: [
        's3:PutEncryptionConfiguration',
        's3:GetEncryptionConfiguration',
        'kms:GenerateDataKey',
        'kms:Decrypt',
      ],
    }),
  );
  expect(putBucketEncryption).not.toHaveBeenCalled();
  // To decline is a decision and no failure, so the form shows no error.
  expect(page.getByRole('alert').query()).toBeNull();

  const error = 'Enter a KMS key ARN, key ID, alias ARN or alias/name';
  putBucketEncryption.mockResolvedValueOnce({ success: false, error });
  // Adds to the key that is there, which gives 'alias/films!', and Enter submits the form without
  // its button.
  await userEvent.type(page.getByLabelText('KMS key (optional)'), '!{Enter}');
  await expect.element(page.getByText('Default encryption not changed')).toBeVisible();
  await expect.element(page.getByRole('form').getByText(error)).toBeVisible();

  // The form is still open after the failure and keeps what was chosen, so only the type has to be
  // changed.
  await choose('SSE-S3');
  const encryption = { algorithm: 'AES256', bucketKeyEnabled: false };
  putBucketEncryption.mockResolvedValueOnce({ success: true, encryption });
  await button('Save encryption').click();
  await expect.element(page.getByText('S3 now reports: SSE-S3 (Amazon S3 managed keys).')).toBeVisible();
  await expect.element(current).toHaveTextContent('SSE-S3 (Amazon S3 managed keys)');
  // The button was hidden while the form was open and gets the focus back when it closes.
  await expect.element(button('Edit')).toHaveFocus();
  // Two calls, as the declined attempt sent none. The first has the Bucket Key off, since the
  // switch was clicked once from on. The second has the algorithm alone: key and Bucket Key are
  // left out for SSE-S3 although a key had been typed.
  expect(putBucketEncryption.mock.calls).toEqual([
    [
      {
        bucketName: 'films',
        confirm: true,
        encryption: { algorithm: 'aws:kms', kmsKeyId: 'alias/films!', bucketKeyEnabled: false },
      },
    ],
    [{ bucketName: 'films', confirm: true, encryption: { algorithm: 'AES256' } }],
  ]);
});

test('tells when nobody knows what S3 has now, and asks again', async () => {
  await open();
  await button('Edit').click();
  const warning = 'S3 accepted the change, but the default encryption could not be read back: Slow down';
  // A success with a warning in place of the encryption: the change was taken, but what holds now
  // is unknown.
  putBucketEncryption.mockResolvedValueOnce({ success: true, warning });
  // Keeps the second read open until the test resolves it, so that the state in between can be
  // looked at.
  const reread = Promise.withResolvers<Awaited<ReturnType<Api['getBucketEncryption']>>>();
  getBucketEncryption.mockReturnValueOnce(reread.promise);
  await button('Save encryption').click();
  await expect.element(page.getByText(warning)).toBeVisible();
  // While the reread runs, the form could only begin with the old encryption.
  await expect.element(button('Edit')).toBeDisabled();
  reread.resolve({ success: false, code: 'AccessDenied', error: 'Access Denied' });
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent(/^Couldn't read default encryption: Access Denied.*s3:GetEncryptionConfiguration/);
  expect(button('Edit').query()).toBeNull();
  // The queued answer is used up, so Retry gets the default one of the setup, the key alias/films.
  await button('Retry').click();
  await expect.element(current).toHaveTextContent('alias/films');
});

test('nothing can be changed on a read-only profile', async () => {
  answerApi(readOnlyProfile);
  await open();
  await expect.element(current).toBeVisible();
  await expect.element(button('Edit')).toBeDisabled();
});

test('a compatible server is not asked', async () => {
  credentialsStore.setState({ endpointUrl: 'https://s3.example' });
  await open();
  await expect.element(page.getByTestId('default-encryption-unavailable')).toBeVisible();
  // The section chooses by the connection before the part that reads is mounted, so no request can
  // leave.
  expect(getBucketEncryption).not.toHaveBeenCalled();
});
