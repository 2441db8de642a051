import type { NotificationConfiguration } from '@corvane/bridge/bucket-settings/notifications.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { NotificationsSection } from './NotificationsSection.tsx';

/**
 * The name is whatever follows the account, so a Lambda function needs "function:" in front of it.
 */
const arnOf = (service: string, name: string) => `arn:aws:${service}:us-east-1:123456789012:${name}`;
const lambda = (name: string) => ({
  id: name,
  lambdaFunctionArn: arnOf('lambda', `function:${name}`),
  events: ['s3:ObjectCreated:*'],
});
const topic = (name: string) => ({ id: name, topicArn: arnOf('sns', name), events: ['s3:ObjectRemoved:*'] });
const thumbnails = { ...lambda('thumbnails'), filter: [{ name: 'prefix', value: 'films/' }] };

/** What the bucket has. */
let stored: NotificationConfiguration;
const read = vi.fn<typeof api.getBucketNotificationConfiguration>();
const put = vi.fn<typeof api.putBucketNotificationConfiguration>();

const button = (name: string) => page.getByRole('button', { name, exact: true });
const event = (name: string) => page.getByRole('menuitemcheckbox', { name, exact: true });
const form = page.getByRole('form', { name: 'New Notification' });
const submit = form.getByRole('button', { name: 'Add Notification' });
const show = () => render(inWindow(<NotificationsSection bucketName="films" />));
const open = async () => {
  await show();
  await button('Add Notification').click();
};

// Resetting also drops recorded calls and single answers left over from the test before, which the
// exact call counts below depend on.
beforeEach(() => {
  stored = {
    lambdaConfigurations: [thumbnails],
    queueConfigurations: [],
    topicConfigurations: [topic('first'), topic('second')],
    eventBridgeConfiguration: { enabled: true },
  };
  // Spreads stored at the time of the call, so a later read sees what was put or assigned since.
  read.mockReset().mockImplementation(async () => ({ success: true, ...stored }));
  put.mockReset().mockImplementation(async ({ configuration }) => {
    // Replaces the kinds that were sent and keeps the rest, EventBridge included.
    stored = { ...stored, ...configuration };
    return { success: true };
  });
  answerApi({ getBucketNotificationConfiguration: read, putBucketNotificationConfiguration: put });
});

test('a new notification is made with the keyboard alone, and its ARN tells its type', async () => {
  await open();
  // One function and two topics; EventBridge is told separately and not counted.
  await expect.element(page.getByText('Event Notifications (3)')).toBeVisible();
  await expect.element(page.getByText('Filters: prefix=films/')).toBeVisible();
  await expect.element(page.getByText('Amazon EventBridge notifications are enabled')).toBeVisible();
  await expectAccessible();
  await expect.element(form.getByLabelText('ARN')).toHaveFocus();
  // The spaces around the ARN are meant: the request below must carry it without them.
  await form.getByLabelText('ARN').fill(` ${arnOf('sqs', 'new')} `);
  // Tab leads from the ARN to the events button, and Enter opens the menu on its first entry.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(event('s3:ObjectCreated:*')).toHaveFocus();
  await expectAccessible(page.getByRole('menu').element());
  // Enter unticks the event that a new form starts with. The letter l then finds the lifecycle
  // events, because the menu searches the names without "s3:".
  await userEvent.keyboard('{Enter}l');
  await expect.element(event('s3:LifecycleExpiration:*')).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(event('s3:LifecycleExpiration:Delete')).toHaveFocus();
  // Delete is ticked before the wildcard above it, so that the order of choosing differs from that
  // of the menu.
  await userEvent.keyboard('{Enter}{ArrowUp}');
  await expect.element(event('s3:LifecycleExpiration:*')).toHaveFocus();
  await userEvent.keyboard('{Enter}{Escape}');
  await expect.element(form.getByLabelText('Events', { exact: true })).toHaveFocus();
  await form.getByLabelText('Suffix Filter').fill('.mov');
  await userEvent.keyboard('{Enter}');

  await expect.element(page.getByText('Event Notifications (4)')).toBeVisible();
  await expect.element(page.getByText('Notification added')).toBeVisible();
  // Shows three things at once: the events are in the order of choosing, the empty prefix yields
  // no filter rule, and just the kind that changes is sent, with the list the user saw beside it.
  expect(put).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'films',
    seen: { queueConfigurations: [] },
    configuration: {
      queueConfigurations: [
        {
          queueArn: arnOf('sqs', 'new'),
          events: ['s3:LifecycleExpiration:Delete', 's3:LifecycleExpiration:*'],
          filter: [{ name: 'suffix', value: '.mov' }],
        },
      ],
    },
  });
  // The form has closed, so the focus must be back on the button for the next Enter to open it
  // again.
  await expect.element(button('Add Notification')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(form.getByLabelText('ARN')).toHaveValue('');
  // The type of the last notification is kept for the next one, while ARN and events start anew.
  await expect.element(form.getByLabelText('Destination Type')).toHaveTextContent('SQS Queue');
  await expect.element(form.getByRole('list')).toHaveTextContent(/^s3:ObjectCreated:\*$/);
});

test('what is missing or does not fit is said at its field', async () => {
  await open();
  // A new form has one event already, which must go before its absence can be reported.
  await button('Remove s3:ObjectCreated:*').click();
  await submit.click();
  await expect.element(form.getByLabelText('ARN')).toHaveAccessibleDescription('ARN is required');
  await expect
    .element(form.getByLabelText('Events', { exact: true }))
    .toHaveAccessibleDescription('At least one event is required');
  await expectAccessible();
  // A well-formed ARN of a service that is no destination leaves the type at Lambda, hence the
  // wording of the fault.
  await form.getByLabelText('ARN').fill(arnOf('iam', 'role'));
  await expect.element(form.getByText('This is not the ARN of a Lambda function')).toBeVisible();
  expect(put).not.toHaveBeenCalled();
});

test('what others add meanwhile stays, and does not stand in the way', async () => {
  await open();
  const theirs = lambda('theirs');
  // Changes the bucket after the page has read it, as if someone else had added a function.
  stored = { ...stored, lambdaConfigurations: [thumbnails, theirs] };
  // The form sends no id, so the expected notification has none either.
  const { id, ...mine } = lambda('mine');
  await form.getByLabelText('ARN').fill(mine.lambdaFunctionArn);
  // Fails once without storing anything; the next put is answered as usual.
  put.mockResolvedValueOnce({ success: false, error: 'S3 may not call it' });
  await userEvent.keyboard('{Enter}');
  await expect.element(form.getByRole('alert')).toHaveTextContent('S3 may not call it');
  // The list is read again even after a failure: 3 and theirs make 4, while the form keeps what
  // was typed.
  await expect.element(page.getByText('Event Notifications (4)')).toBeVisible();
  await expect.element(form.getByLabelText('ARN')).toHaveValue(mine.lambdaFunctionArn);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Event Notifications (5)')).toBeVisible();
  // The second attempt starts from the list just read, so theirs is in what was seen and in what
  // is written.
  expect(put).toHaveBeenLastCalledWith({
    bucketName: 'films',
    seen: { lambdaConfigurations: [thumbnails, theirs] },
    configuration: { lambdaConfigurations: [thumbnails, theirs, mine] },
  });
});

test('removes the notification that the user sees, and holds other changes until the list was read again', async () => {
  await show();
  const remove = page.getByRole('button', { name: 'Delete SNS notification' });
  await expect.element(remove.nth(1)).toBeVisible();
  const reread = Promise.withResolvers<void>();
  // Holds back the next read, the one after the removal, until the test resolves it. That keeps
  // the time in between open long enough to look at the buttons.
  read.mockImplementationOnce(() => reread.promise.then(() => ({ success: true, ...stored })));
  await remove.nth(1).click();
  // Waits until the second read has begun; by then the put has been made.
  await expect.poll(() => read.mock.calls.length).toBe(2);
  expect(put).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'films',
    seen: { topicConfigurations: [topic('first'), topic('second')] },
    configuration: { topicConfigurations: [topic('first')] },
  });
  await expect.element(remove.first()).toBeDisabled();
  // Another kind of notification is held too, not just the topics.
  await expect.element(button('Delete Lambda notification')).toBeDisabled();
  reread.resolve();
  await expect.element(page.getByText('Notification removed')).toBeVisible();
  // One topic is left, so the locator now matches a single button.
  await expect.element(remove).toBeEnabled();
  expect(read).toHaveBeenCalledTimes(2);
});

test('nothing can be changed before the notifications were read', async () => {
  // Refuses the first read alone; trying again reaches the usual answer.
  read.mockResolvedValueOnce({ success: false, code: 'AccessDenied', error: 'Access Denied' });
  await show();
  await expect.element(page.getByText('You are not allowed to read the event notifications')).toBeVisible();
  // Asked after the message is visible, since a query does not wait and would also find nothing
  // while loading.
  expect(button('Add Notification').query()).toBeNull();
  // Set before the retry, so the second read finds a bucket without notifications and the empty
  // text can show.
  stored = {
    lambdaConfigurations: [],
    queueConfigurations: [],
    topicConfigurations: [],
    eventBridgeConfiguration: { enabled: false },
  };
  await button('Try again').click();
  await expect.element(page.getByText('No event notifications configured.')).toBeVisible();
});
