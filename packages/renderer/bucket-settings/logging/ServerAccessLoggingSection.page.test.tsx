/*
 * Drives the logging section in a real browser page against three mocked API calls. The mocks act
 * as a small server: a successful `putBucketLogging` changes what `getBucketLogging` answers next,
 * so the section's reread after a save finds the new state. Tests override single answers with the
 * `Once` variants and otherwise rely on the defaults that `beforeEach` restores.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { LogDeliveryPlan } from '@corvane/bridge/bucket-settings/logging.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, holdTime, inWindow, review } from '../../testing/index.ts';
import { ServerAccessLoggingSection } from './ServerAccessLoggingSection.tsx';

const getBucketLogging = vi.fn<Api['getBucketLogging']>();
const putBucketLogging = vi.fn<Api['putBucketLogging']>();
const getLoggingDeliveryPermissionPlan = vi.fn<Api['getLoggingDeliveryPermissionPlan']>();

/**
 * Matches the exact name, so that “Enable” can't match a longer label.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const target = page.getByLabelText('Logging target bucket');
const prefix = page.getByLabelText('Logging target prefix');
/**
 * Found by role alone, which works as long as the section has a single checkbox.
 */
const grant = page.getByRole('checkbox');
const plan = page.getByTestId('logging-delivery-plan');
const statement = page.getByLabelText('Log delivery policy statement');

/**
 * The explanation joins bucket and status, as in “new: needs-grant”, so a test can tell from the
 * visible text which target a plan belongs to.
 */
const planFor = (
  targetBucket: string,
  status: LogDeliveryPlan['status'] = 'needs-grant',
): { success: true; plan: LogDeliveryPlan } => ({
  success: true,
  plan: {
    targetBucket,
    targetPrefix: '',
    accountId: '123456789012',
    statement: { Effect: 'Allow', Resource: targetBucket },
    status,
    explanation: `${targetBucket}: ${status}`,
  },
});
const off = { success: true, logging: null } as const;
const logsTo = (targetBucket: string, targetPrefix: string) => ({
  success: true as const,
  logging: { targetBucket, targetPrefix, targetGrants: [] },
});

// `mockReset` also drops queued `Once` answers and recorded calls, so that no test sees those of
// the one before.
beforeEach(() => {
  review.mockReset().mockResolvedValue(true);
  getBucketLogging.mockReset().mockResolvedValue(off);
  // Stores the change before it answers, as the section rereads the configuration right after a
  // save. Without this the page would go on showing the old state.
  putBucketLogging.mockReset().mockImplementation(async ({ logging }) => {
    getBucketLogging.mockResolvedValue(
      logging ? logsTo(logging.targetBucket, logging.targetPrefix ?? '') : off,
    );
    return { success: true };
  });
  getLoggingDeliveryPermissionPlan
    .mockReset()
    .mockImplementation(async ({ targetBucket }) => planFor(targetBucket));
  answerApi({ getBucketLogging, putBucketLogging, getLoggingDeliveryPermissionPlan });
});

const open = () => render(inWindow(<ServerAccessLoggingSection bucketName="photos" />));

test('switches the log on and off, and drops what was not saved', async () => {
  await open();
  await button('Enable').click();
  await expect.element(target).toHaveFocus();
  // Two blanks are trimmed to nothing, so Enter must bring up the fault instead of a save.
  await userEvent.keyboard('  {Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Target bucket is required');
  await expectAccessible();
  await button('Discard changes').click();
  await expect.element(button('Enable')).toHaveFocus();
  expect(putBucketLogging).not.toHaveBeenCalled();

  await button('Enable').click();
  // Types without a click, which works only because opening the form puts the focus on the bucket
  // field. The blanks around “logs” are there to be trimmed.
  await userEvent.keyboard(' logs {Tab}photos/{Enter}');
  await expect.element(page.getByText('Server access logging enabled')).toBeVisible();
  const logging = { targetBucket: 'logs', targetPrefix: 'photos/' };
  expect(putBucketLogging).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', logging });
  // A save without the grant leaves the target's policy alone and so needs no review.
  expect(review).not.toHaveBeenCalled();
  await expect.element(page.getByText('Target: logs/photos/')).toBeVisible();

  // With logging on, the form stays after a discard and goes back to the stored prefix.
  await prefix.fill('elsewhere/');
  await button('Discard changes').click();
  await expect.element(prefix).toHaveValue('photos/');
  await button('Disable').click();
  await expect.element(page.getByText('Server access logging disabled')).toBeVisible();
  expect(putBucketLogging).toHaveBeenLastCalledWith({ bucketName: 'photos', logging: null });
  await expect.element(target).not.toBeInTheDocument();
});

test('lets S3 write into the target only once that was accepted', async () => {
  await open();
  await button('Enable').click();
  await target.fill('logs');
  await grant.click();
  await expect.element(statement).toHaveTextContent('"Resource": "logs"');
  await expectAccessible();

  // Declines the first save only. Later saves meet the default, which accepts.
  review.mockResolvedValueOnce(false);
  await button('Save').click();
  // Waits for the review first: the Save button is enabled before the click takes effect, too, so
  // checking it alone could pass too early.
  await expect.poll(() => review.mock.calls.length).toBe(1);
  await expect.element(button('Save')).toBeEnabled();
  expect(putBucketLogging).not.toHaveBeenCalled();
  // Declining is the user's own choice and must not be shown as a failure.
  expect(page.getByRole('alert').query()).toBeNull();

  const error = 'logs is left alone.';
  // The failed save must keep the form as it was, with its bucket and its tick, so that the user
  // can try again.
  putBucketLogging.mockResolvedValueOnce({
    success: false,
    code: 'LOG_DELIVERY_PERMISSION_NOT_APPLIED',
    error,
  });
  await button('Save').click();
  await expect.element(page.getByText('Log delivery permission not added')).toBeVisible();
  await expect.element(target).toHaveValue('logs');
  await expect.element(grant).toBeChecked();

  // Replaces the default for one call, since the message depends on `deliveryPermission`, which
  // the default doesn't return. It has to update the stored state itself.
  putBucketLogging.mockImplementationOnce(async () => {
    getBucketLogging.mockResolvedValue(logsTo('logs', ''));
    return { success: true, deliveryPermission: 'granted' };
  });
  await button('Save').click();
  await expect.element(page.getByText(/permission added to the logs bucket policy/)).toBeVisible();
  expect(putBucketLogging).toHaveBeenLastCalledWith({
    bucketName: 'photos',
    logging: { targetBucket: 'logs', targetPrefix: '' },
    grantDeliveryPermission: true,
    confirmDeliveryPermission: true,
  });
  expect(review.mock.lastCall?.[0].resource).toBe('s3://logs bucket policy (log delivery from photos)');
  // A successful save drops the draft, and a fresh one starts without the grant.
  await expect.element(grant).not.toBeChecked();
});

test('asks for the plan once the user pauses, and shows only that of the present text', async () => {
  holdTime();
  // An answer that the test holds back, so that the plan for “old” can arrive after the one for
  // “new”.
  const late = Promise.withResolvers<ReturnType<typeof planFor>>();
  getLoggingDeliveryPermissionPlan.mockReturnValueOnce(late.promise);
  getBucketLogging.mockResolvedValue(logsTo('old', ''));
  await open();
  await grant.click();
  // The first plan is requested without a pause, because the hook starts with the text it was
  // mounted with as already rested.
  await expect.poll(() => getLoggingDeliveryPermissionPlan.mock.calls.length).toBe(1);
  // Each fill cancels the timer of the one before. The 300 ms below must cover the typing pause,
  // or “new” would not be asked for.
  await target.fill('n');
  await target.fill('ne');
  await target.fill('new');
  await vi.advanceTimersByTimeAsync(300);
  await expect.element(plan).toHaveTextContent('new: needs-grant');
  // The late answer belongs to the key of “old” and must not replace what is shown for “new”.
  late.resolve(planFor('old'));
  await vi.advanceTimersByTimeAsync(300);
  await expect.element(plan).toHaveTextContent('new: needs-grant');
  // “n” and “ne” are missing here, as neither stayed long enough to be asked for.
  expect(getLoggingDeliveryPermissionPlan.mock.calls.map(([{ targetBucket }]) => targetBucket)).toEqual([
    'old',
    'new',
  ]);
});

test('says why there is no plan, and shows a statement where it would help', async () => {
  getBucketLogging.mockResolvedValue(logsTo('logs', ''));
  const error = 'The logging target must be a different bucket';
  getLoggingDeliveryPermissionPlan.mockResolvedValueOnce({ success: false, code: 'ValidationError', error });
  await open();
  await grant.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(error);
  // The same text would be refused again, so no retry is offered.
  expect(button('Try again').query()).toBeNull();
  // The first answer is for the new text, the second for the click on “Try again”. The order holds
  // because the hook doesn't retry by itself, which would use up the second one.
  getLoggingDeliveryPermissionPlan
    .mockResolvedValueOnce({ success: false, code: 'SlowDown', error: 'Slow down' })
    .mockResolvedValueOnce(planFor('old', 'acl-delivery'));
  await target.fill('old');
  await button('Try again').click();
  await expect.element(plan).toHaveAttribute('data-status', 'acl-delivery');
  await expect.element(statement).toBeVisible();
  getLoggingDeliveryPermissionPlan.mockResolvedValueOnce(planFor('others', 'already-granted'));
  await target.fill('others');
  await expect.element(plan).toHaveTextContent('others: already-granted');
  // Nothing has to be added in this case, so there is no statement to show.
  expect(statement.query()).toBeNull();
});

test('a log that could not be read is not shown as off', async () => {
  // Fails on every read, not just the first, so a repeated request can't turn the failure into a
  // success.
  getBucketLogging.mockResolvedValue({ success: false, code: 'AccessDenied', error: 'Access Denied' });
  await open();
  await expect.element(page.getByText('You are not allowed to read the logging configuration')).toBeVisible();
  expect(button('Enable').query()).toBeNull();
});
