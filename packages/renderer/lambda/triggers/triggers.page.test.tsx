/*
 * Runs the whole dialog of a bucket's triggers in a browser, against two faked readings: the
 * bucket's own notifications, and the routes behind queues, topics and rules. The tests see to it
 * that gaps in what could be read are named and not taken for absence. Others edit or delete a
 * trigger that somebody has changed meanwhile, where the first sending is refused, the trigger is
 * read again and the user decides with its present state in view.
 */
import type { BucketEventRoute } from '@corvane/bridge/lambda/eventRoutes.ts';
import type { BucketTriggers } from '@corvane/bridge/lambda/triggers.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { LambdaTriggersDialog } from './LambdaTriggersDialog.tsx';

/**
 * For example, `arnOf('sqs', 'uploads')` gives `arn:aws:sqs:eu-west-1:123456789012:uploads`.
 */
const arnOf = (service: string, name: string) => `arn:aws:${service}:eu-west-1:123456789012:${name}`;
const resize = arnOf('lambda', 'function:resize:live');
const trigger = {
  id: 'mine',
  lambdaFunctionArn: resize,
  events: ['s3:ObjectCreated:Put', 's3:ObjectAcl:Put'],
  filter: [{ name: 'prefix', value: 'my photos/' }],
};
/**
 * The same trigger in the flat form in which the view sends it back: the `filter` list has become
 * a `prefix`, and there is no suffix.
 */
const seen = { id: 'mine', functionArn: resize, events: trigger.events, prefix: 'my photos/' };

/** What the bucket has. */
let stored: (typeof trigger)[];
const routes = vi.fn<typeof api.lambdaBuilderGetS3NotificationConfig>();
const remove = vi.fn<typeof api.lambdaBuilderRemoveS3Trigger>();
/**
 * Starts from a bucket without routes, so a test names just what it adds. It replaces the whole
 * earlier answer.
 */
const answerRoutes = (found: Partial<BucketTriggers>) =>
  routes.mockResolvedValue({
    success: true,
    lambdaTriggers: [],
    queueConfigurations: 0,
    topicConfigurations: 0,
    eventBridgeEnabled: false,
    bucketRegion: 'eu-west-1',
    ...found,
  });

const dialog = page.getByRole('dialog', { name: 'Lambda Triggers — photos' });
const button = (name: string) => dialog.getByRole('button', { name, exact: true });
const question = page.getByRole('alertdialog');
const text = (words: string) => dialog.getByText(words, { exact: true });
const show = () =>
  render(
    inWindow(
      <>
        <QuestionHost />
        <LambdaTriggersDialog {...({ isOpen: true, bucketName: 'photos' } as ToolDialogProps)} />
      </>,
    ),
  );

beforeEach(() => {
  // Without an endpoint of its own the connection counts as AWS. One test sets another server, and
  // the store outlives that test.
  credentialsStore.setState({ endpointUrl: undefined });
  stored = [trigger];
  answerRoutes({});
  // Takes the trigger out of what the next reading finds, and reports that the orphan `old` went
  // with it.
  remove.mockReset().mockImplementation(async ({ triggerId }) => {
    stored = stored.filter(({ id }) => id !== triggerId);
    return { success: true, removedOrphanTriggerIds: ['old'] };
  });
  answerApi({
    getBucketNotificationConfiguration: async () => ({
      success: true,
      lambdaConfigurations: stored,
      queueConfigurations: [],
      topicConfigurations: [],
      eventBridgeConfiguration: { enabled: false },
    }),
    lambdaBuilderGetS3NotificationConfig: routes,
    lambdaBuilderRemoveS3Trigger: remove,
  });
});

const queue: BucketEventRoute = {
  kind: 'sqs',
  id: 'queued',
  destinationArn: arnOf('sqs', 'uploads'),
  events: ['s3:ObjectRemoved:*'],
  consumers: [{ arn: arnOf('lambda', 'function:count'), kind: 'lambda', state: 'Disabled' }],
};
/**
 * A rule that names no events and no single bucket, and whose match could not be confirmed. It
 * should show as "All object events" and "May match".
 */
const rule: BucketEventRoute = {
  kind: 'eventbridge',
  id: 'all-buckets',
  destinationArn: arnOf('events', 'rule/all-buckets'),
  events: [],
  keyFilter: 'starts with films/',
  state: 'DISABLED',
  matchesAllBuckets: true,
  unverifiedMatch: true,
  consumers: [{ arn: arnOf('states', 'stateMachine:index'), kind: 'other' }],
};

test('shows every route, and names what could not be looked at', async () => {
  answerRoutes({
    eventRoutes: [queue, { ...queue, id: 'hidden', consumers: [], consumersUnknown: true }, rule],
    routeWarnings: ["Couldn't list the functions reading queue uploads: AccessDeniedException"],
    lambdaTargets: [{ functionArn: resize, triggerIds: ['mine'], status: 'unknown', error: 'Not allowed' }],
  });
  await show();
  // One trigger of the bucket itself and three routes: two queues and a rule. A disabled rule
  // counts too.
  await expect.element(text('4 triggers')).toBeVisible();
  for (const words of [
    'resize:live',
    'PUT',
    'ObjectAcl:Put',
    'Direct S3 → Lambda',
    "Couldn't list the functions reading queue uploads: AccessDeniedException",
    "Couldn't confirm that this function exists: Not allowed",
    "Couldn't check which functions read this queue; see the warning above.",
    'Runs count',
    'All object events',
    'Key starts with films/',
    'May match',
    `Sends to ${arnOf('states', 'stateMachine:index')}`,
  ])
    await expect.element(text(words)).toBeVisible();
  // The status is `unknown`, as the check was not allowed. That is no proof that the function is
  // gone.
  await expect.element(dialog.getByText(/orphaned/)).not.toBeInTheDocument();
  await expectAccessible();
});

test('deletes the trigger as it was seen, and names the orphans that went along', async () => {
  answerRoutes({ lambdaTargets: [{ functionArn: resize, triggerIds: ['mine'], status: 'missing' }] });
  await show();
  await expect.element(text('Function not found: orphaned trigger')).toBeVisible();
  await expect.element(text('1 trigger')).toBeVisible();
  await expectAccessible();
  await button('Delete Trigger').click();
  await expect.element(text('Delete Trigger?')).toBeVisible();
  await expectAccessible();
  // Somebody else has moved the trigger from `my photos/` to `films/`, so what the user agreed to
  // delete is no longer what the bucket has.
  const theirs = { ...seen, prefix: 'films/' };
  answerRoutes({ lambdaTriggers: [theirs] });
  // Holds for one call. The next one falls back to the answer from `beforeEach`, which does remove
  // the trigger.
  remove.mockResolvedValueOnce({ success: false, code: 'SettingsChanged', error: 'Changed elsewhere' });
  await button('Delete Trigger').click();
  await expect.element(question.getByText(/Prefix: films/)).toBeVisible();
  await question.getByRole('button', { name: 'Delete it' }).click();
  await expect.element(page.getByText(/no longer exists: old\.$/)).toBeVisible();
  // The second sending names the trigger as the question showed it, with `films/`, so the consent
  // covers exactly what is deleted.
  expect(remove).toHaveBeenLastCalledWith({
    bucketName: 'photos',
    region: 'eu-west-1',
    triggerId: 'mine',
    seen: theirs,
  });
  await expect.element(text('No Lambda Triggers')).toBeVisible();
});

test('never calls a bucket quiet while something could not be looked at', async () => {
  // The bucket's own list is empty, but the routes failed. The empty state may show only after
  // both have answered.
  stored = [];
  routes.mockResolvedValue({ success: false, error: 'No answer', code: 'AccessDenied' });
  await show();
  await expect.element(text("Couldn't check SQS, SNS and EventBridge routes: No answer")).toBeVisible();
  await expect.element(dialog.getByText(/so something else may still run/)).toBeVisible();
  answerRoutes({});
  await button('Try again').click();
  await expect.element(text('No Lambda Triggers')).toBeVisible();
});

test('says on other servers that it needs AWS, and asks them nothing', async () => {
  credentialsStore.setState({ endpointUrl: 'https://s3.example.com' });
  // The mock is shared and `beforeEach` doesn't clear its calls, so those of earlier tests would
  // count here.
  routes.mockClear();
  await show();
  await expect.element(text('The list of triggers needs AWS')).toBeVisible();
  expect(routes).not.toHaveBeenCalled();
});

test('a changed trigger keeps what no list knows, and a conflict shows until something is changed', async () => {
  const update = vi.fn<typeof api.lambdaBuilderUpdateS3TriggerConfig>();
  answerApi({ lambdaBuilderUpdateS3TriggerConfig: update });
  update.mockResolvedValueOnce({
    success: false,
    code: 'TRIGGER_CONFLICT',
    error: 'It overlaps "theirs"',
    conflicts: [],
  });
  await show();
  await button('Edit Trigger').click();
  await expect.element(text('2 events selected')).toBeVisible();
  // The group has to be opened before its checkbox for Copy can be clicked.
  await dialog.getByRole('button', { name: /^Object Created/ }).click();
  await dialog.getByRole('checkbox', { name: 'Copy' }).click();
  await dialog.getByLabelText('Key Prefix Filter').fill('');
  await expectAccessible();
  await button('Save Changes').click();
  await expect.element(dialog.getByText('It overlaps "theirs"')).toBeVisible();
  // The conflict was about the filters as they were sent, so it no longer holds once one of them
  // is edited.
  await dialog.getByLabelText('Key Suffix Filter').fill('.jpg');
  await expect.element(dialog.getByText('It overlaps "theirs"')).not.toBeInTheDocument();
  const theirs = { ...seen, prefix: 'films/' };
  answerRoutes({ lambdaTriggers: [theirs] });
  // Refuses the trigger as the editor first saw it, and accepts it once `seen` has the prefix that
  // the bucket has now.
  update.mockImplementation(async ({ seen: known }) =>
    known?.prefix === 'films/'
      ? { success: true }
      : { success: false, code: 'SettingsChanged', error: 'Changed elsewhere' },
  );
  await button('Save Changes').click();
  // Cancel must not count as having agreed to the other version: the next save has to ask again.
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(dialog.getByLabelText('Key Suffix Filter')).toHaveValue('.jpg');
  await button('Save Changes').click();
  await expect.element(question.getByText(/Prefix: films/)).toBeVisible();
  await question.getByRole('button', { name: 'Replace it' }).click();
  await expect.element(text('1 trigger')).toBeVisible();
  // `ObjectAcl:Put` is kept although the editor has no checkbox for it, and Copy is added behind
  // it. The emptied prefix goes out as undefined and not as their `films/`, which appears in
  // `seen` alone.
  expect(update).toHaveBeenLastCalledWith({
    bucketName: 'photos',
    region: 'eu-west-1',
    triggerId: 'mine',
    events: [...trigger.events, 's3:ObjectCreated:Copy'],
    prefix: undefined,
    suffix: '.jpg',
    seen: theirs,
  });
});
