/*
 * Runs the list of a bucket's existing triggers in a browser, against answers that are faked for
 * the app's api. The list and the deletion notice share one deletion, as in a page that holds
 * both. One test takes a trigger away alone, then deletes the function of the other one, where the
 * clean-up fails halfway. The fakes change a shared list of stored triggers, so each later reading
 * shows what the step before has left.
 */
import type { CleanupResult } from '@corvane/bridge/lambda/cleanup.ts';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { DeletionNotice } from '../deletion/DeletionNotice.tsx';
import { useFunctionDeletion } from '../deletion/useFunctionDeletion.ts';
import { ExistingTriggers } from './ExistingTriggers.tsx';

const functionArn = 'arn:aws:lambda:eu-west-1:123456789012:function:resize:live';
const events = ['Put', 'Post', 'Copy', 'CompleteMultipartUpload', '*'].map(
  (each) => `s3:ObjectCreated:${each}`,
);
const theTrigger = {
  id: 'mine',
  lambdaFunctionArn: functionArn,
  events,
  filter: [{ name: 'suffix', value: '.jpg' }],
};
const onDeleted = vi.fn();
/**
 * A failure that has still done something: the function stays, but the trigger `mine` is reported
 * as removed. The notice has to tell both.
 */
const half: CleanupResult = {
  success: false,
  errors: ['Delete Lambda function: Not allowed'],
  successes: [],
  resources: [],
  manualCleanup: [],
  rollbackStatus: 'incomplete',
  removedTriggerIds: ['mine'],
  removedOrphanTriggerIds: [],
};

function Photos() {
  const { remove, deletion } = useFunctionDeletion('photos', onDeleted);
  return (
    <>
      {deletion && <DeletionNotice deletion={deletion} onDismiss={() => {}} />}
      <ExistingTriggers bucketName="photos" onDelete={remove} />
    </>
  );
}

test('lists what a bucket calls already, and removes a trigger alone or with its function', async () => {
  // Both triggers call the same function and differ by id alone, so a removal has to go by the id.
  let stored = [theTrigger, { ...theTrigger, id: 'other' }];
  const remove = vi.fn<typeof api.lambdaBuilderRemoveS3Trigger>(async ({ triggerId }) => {
    stored = stored.filter(({ id }) => id !== triggerId);
    return { success: true };
  });
  const clean = vi.fn<typeof api.lambdaBuilderCleanupWorkflow>(async () => {
    // The triggers go although the answer is a failure, which is what `removedTriggerIds` in
    // `half` says.
    stored = [];
    return half;
  });
  answerApi({
    getBucketNotificationConfiguration: async () => ({
      success: true,
      lambdaConfigurations: stored,
      queueConfigurations: [],
      topicConfigurations: [],
      eventBridgeConfiguration: { enabled: false },
    }),
    lambdaBuilderRemoveS3Trigger: remove,
    lambdaBuilderCleanupWorkflow: clean,
    lambdaBuilderGetFunctionTriggers: async () => ({
      success: true,
      callingBuckets: ['photos', 'films'],
      eventBridgeRules: [],
      eventSourceMappings: [],
      warnings: ["Couldn't check which EventBridge rules start it: AccessDeniedException"],
    }),
  });
  await render(
    inWindow(
      <>
        <QuestionHost />
        <Photos />
      </>,
    ),
  );
  const question = page.getByRole('alertdialog');
  await page.getByRole('button', { name: 'Existing Lambda Triggers' }).click();
  // Of the five events, two are folded into this count.
  await expect.element(page.getByText('+2 more').first()).toBeVisible();
  await expectAccessible();

  await page.getByRole('button', { name: 'Remove trigger other only' }).click();
  await question.getByRole('button', { name: 'Remove trigger' }).click();
  await expect.element(page.getByText('Trigger Removed')).toBeVisible();
  // All five events are sent along, the folded ones too, and the suffix comes out of the `filter`
  // list.
  const seen = { functionArn, events, prefix: undefined, suffix: '.jpg' };
  const place = { bucketName: 'photos', region: 'eu-west-1' };
  expect(remove.mock.calls).toEqual([[{ ...place, triggerId: 'other', seen: { ...seen, id: 'other' } }]]);

  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  // The function is also called by `films`, which would lose it too, so the question has to name
  // that bucket.
  await expect.element(question).toHaveTextContent('Bucket films');
  await expect.element(question).toHaveTextContent("Couldn't check which EventBridge rules start it");
  await question.getByRole('button', { name: 'Delete function' }).click();
  await expect.element(page.getByText(/^Its triggers are gone from this bucket already: mine/)).toBeVisible();
  await expect.element(page.getByText('No Lambda triggers configured on this bucket')).toBeVisible();
  // The function itself was not deleted, so whoever waits for its deletion must not hear of one.
  expect(onDeleted).not.toHaveBeenCalled();
  // The ARN ends in `resize:live`, but the clean-up gets the bare name `resize`, without the
  // alias.
  expect(clean.mock.calls).toEqual([[{ ...place, functionName: 'resize', triggerId: 'mine' }]]);
});
