/*
 * Runs ObjectLockSection in a browser against mocked api functions. Before each test the mocks go
 * back to a bucket with versioning and a Governance lock of one day, and a successful put changes
 * what later reads answer. A test that needs another bucket overrides these answers before it
 * calls open, because the section reads as soon as it is rendered. The tests follow an edit of an
 * existing lock, the first switching on with its question, and a reading that is denied.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import type { OpenTool } from '../../window/index.ts';
import { ObjectLockSection } from './ObjectLockSection.tsx';

/**
 * The mocks are shared by all tests here, so without the reset in beforeEach their answers and
 * call counts would carry over.
 */
const getObjectLockConfiguration = vi.fn<Api['getObjectLockConfiguration']>();
const putObjectLockConfiguration = vi.fn<Api['putObjectLockConfiguration']>();
const getBucketVersioning = vi.fn<Api['getBucketVersioning']>();
const openTool = vi.fn<OpenTool>();

const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Locators look for their element only when used, so they can be made before anything is rendered.
 */
const days = page.getByLabelText('Days');
const years = page.getByLabelText('Years');
const question = page.getByRole('dialog');

beforeEach(() => {
  openTool.mockReset();
  getObjectLockConfiguration.mockReset().mockResolvedValue({
    success: true,
    configuration: {
      objectLockEnabled: 'Enabled',
      rule: { defaultRetention: { mode: 'GOVERNANCE', days: 1 } },
    },
  });
  // The section sends only the rule, so the fake adds objectLockEnabled to what the next reading
  // answers.
  putObjectLockConfiguration.mockReset().mockImplementation(async ({ configuration }) => {
    getObjectLockConfiguration.mockResolvedValue({
      success: true,
      configuration: { ...configuration, objectLockEnabled: 'Enabled' },
    });
    return { success: true };
  });
  getBucketVersioning
    .mockReset()
    .mockResolvedValue({ success: true, status: 'Enabled', mfaDelete: 'Disabled' });
  answerApi({ getObjectLockConfiguration, putObjectLockConfiguration, getBucketVersioning });
});

const open = () => render(inWindow(<ObjectLockSection bucketName="photos" openTool={openTool} />));

test('changes the default retention, and keeps what was typed when it is refused or put off', async () => {
  await open();
  await expect.element(page.getByText('Mode: GOVERNANCE — 1 day')).toBeVisible();
  await button('Edit').click();
  await years.fill('2');
  await button('Cancel').click();
  await expect.element(button('Edit')).toHaveFocus();
  await button('Edit').click();
  // Cancel has removed the form, so the 2 can only come from the draft that the section keeps.
  // Days still holds the stored 1, which is why saving now complains about both.
  await expect.element(years).toHaveValue(2);
  await button('Save').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Specify days or years, not both');

  // An empty field counts as 0, which leaves the 2 years as the only period.
  await days.fill('');
  await page.getByRole('combobox', { name: 'Mode' }).click();
  await page.getByRole('option', { name: 'Compliance' }).click();
  await expect
    .element(page.getByRole('status').filter({ hasText: 'Nobody can take' }))
    .toHaveTextContent('2 years');
  await expectAccessible();

  const error = 'Choose a shorter time.';
  // Only the first save is refused. The second one falls back to the fake from beforeEach and
  // succeeds with the same draft.
  putObjectLockConfiguration.mockResolvedValueOnce({ success: false, error });
  await button('Save').click();
  await expect.element(page.getByRole('form').getByRole('alert')).toHaveTextContent(error);
  await button('Save').click();
  await expect.element(page.getByText('Object Lock configuration updated')).toBeVisible();
  expect(putObjectLockConfiguration).toHaveBeenLastCalledWith({
    bucketName: 'photos',
    configuration: { rule: { defaultRetention: { mode: 'COMPLIANCE', years: 2 } } },
  });
  await expect.element(page.getByText('Mode: COMPLIANCE — 2 years')).toBeVisible();
  // Versioning is read by the dialog alone, and a bucket that already has Object Lock is saved
  // without it.
  expect(getBucketVersioning).not.toHaveBeenCalled();
});

test('asks before a bucket gets Object Lock, and leads to what it needs', async () => {
  getObjectLockConfiguration.mockResolvedValue({ success: true, configuration: null });
  // S3 may go on telling that for a while.
  putObjectLockConfiguration.mockResolvedValue({ success: true });
  // Holds for the first question only. A later reading gets Enabled from beforeEach, so the second
  // question can be confirmed.
  getBucketVersioning.mockResolvedValueOnce({ success: true, status: 'Suspended', mfaDelete: 'Disabled' });
  await open();
  await expect.element(page.getByText('Not Configured')).toBeVisible();
  await button('Configure').click();
  await days.fill('30');
  // Enter submits the form, which leads to the question and not to a request, as the lock is not
  // enabled yet.
  await userEvent.keyboard('{Enter}');
  await expect.element(question).toHaveTextContent('can never be switched off again for photos');
  await button('Open versioning').click();
  expect(openTool).toHaveBeenCalledExactlyOnceWith('bucket-settings', {
    bucketName: 'photos',
    tab: 'versioning',
  });
  await expect.element(button('Switch on Object Lock')).toBeDisabled();
  await expectAccessible(question.element());
  await button('Cancel').click();
  expect(putObjectLockConfiguration).not.toHaveBeenCalled();

  // The form is still open with its 30 days after the question was cancelled.
  await button('Save').click();
  await button('Switch on Object Lock').click();
  // The reading would still answer null, so this text has to come from what is shown after the
  // accepted put.
  await expect.element(page.getByText('Mode: GOVERNANCE — 30 days')).toBeVisible();
  expect(putObjectLockConfiguration).toHaveBeenCalledTimes(1);
});

test('a lock that could not be read is not shown as missing', async () => {
  getObjectLockConfiguration.mockResolvedValue({
    success: false,
    code: 'AccessDenied',
    error: 'Access Denied',
  });
  await open();
  await expect
    .element(page.getByText('You are not allowed to read the Object Lock configuration'))
    .toBeVisible();
  // Offering to configure would suggest that the bucket has no lock, which a denied reading cannot
  // tell.
  expect(button('Configure').query()).toBeNull();
});
