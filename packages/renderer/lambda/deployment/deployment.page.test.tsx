/*
 * Drives the whole builder dialog in a browser against a faked api and follows a deployment that
 * fails. The fake deployment stays open until the test ends it: tell sends a progress step to the
 * dialog and end settles the result. Both exist only after a deployment has been started, so
 * deploy has to run before either is used. One test stays in the dialog up to the saved report,
 * the other closes it midway and finds the deployment again.
 */
import type { DeployProgress } from '@corvane/bridge/lambda/deployment.ts';
import type { DeployResult } from '@corvane/bridge/lambda/deployResult.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { LambdaBuilderDialog } from '../wizard/LambdaBuilderDialog.tsx';

const builder = page.getByRole('dialog', { name: 'Lambda Builder' });
/**
 * Matches the exact name, so a button whose label merely contains the text is not picked.
 */
const button = (name: string) => builder.getByRole('button', { name, exact: true });
const functionArn = 'arn:aws:lambda:eu-west-1:123456789012:function:photos-handler';

/** What a new function gets, as the main process reviews it. */
const reviewed = {
  success: true,
  function: { exists: false, action: 'create', arn: functionArn },
  role: { exists: false, action: 'create', trustsLambda: true },
  trigger: { mode: 's3', conflicts: [], wouldReplaceExisting: false, eventBridgeEnabled: false },
  recursion: { risk: 'none', reasons: [], suggestions: [] },
  permissions: { extraActions: [], accessLevel: 'read', policy: { Version: '2012-10-17', Statement: [] } },
  warnings: [],
  blockers: [],
  plan: {
    accountId: '123456789012',
    principal: 'arn:aws:iam::123456789012:user/ann',
    region: 'eu-west-1',
    roleName: 'photos-handler-role',
    roleAction: 'create role',
    inlinePolicyAction: 'apply',
    triggerResources: {},
    rollback: ['Delete the created function'],
  },
};

/**
 * A deployment whose rollback failed too, so that the error, the cleanup advice and the incomplete
 * status all have something to show.
 */
const failed: DeployResult = {
  success: false,
  error: 'You may not do that',
  progress: ['Account 123456789012', 'You may not do that', 'Rolling back...'],
  resources: [
    {
      type: 'function',
      identifier: functionArn,
      action: 'delete function',
      rollback: 'failed',
      error: 'Not now',
      cleanup: `Review and perform: delete function. Verify ${functionArn} in AWS before removing any shared resource.`,
    },
  ],
  rollbackStatus: 'incomplete',
  rollbackFailures: ['delete function: Not now'],
};

/**
 * Takes a step without the deployment's id, which is added from the request that the dialog has
 * sent.
 */
let tell: (step: Omit<DeployProgress, 'deployId'>) => void;
let end: (result: DeployResult) => void;
const preflight = vi.fn<typeof api.lambdaBuilderPreflight>();
/**
 * Keeps its calls, so that a test can read the name and text that were handed over for saving.
 */
const save = vi.fn<typeof api.saveTextFile>(async () => ({ success: true, filePath: '/report.json' }));

// Clears what an earlier test may have stored or counted. The mocks are reset before they get
// their answers, because a reset also removes the implementation.
beforeEach(() => {
  localStorage.clear();
  credentialsStore.setState({ endpointUrl: undefined });
  review.mockReset().mockResolvedValue(true);
  preflight.mockReset().mockImplementation(async () => {
    // Each review gets a token of its own, so two answers are never identical, even though the
    // rest is the same.
    const answer = { ...reviewed, preflightToken: crypto.randomUUID() };
    return answer as unknown as Awaited<ReturnType<typeof api.lambdaBuilderPreflight>>;
  });
  // Filled when the dialog subscribes to progress, which has to happen before the first tell.
  let listener: (step: DeployProgress) => void;
  answerApi({
    getBucketRegion: async () => ({ success: true, region: 'eu-west-1' }),
    lambdaBuilderListFunctions: async () => ({ success: true, functions: [] }),
    lambdaBuilderCheckCode: async () => ({ success: true, diagnostics: [] }),
    lambdaBuilderPreflight: preflight,
    onLambdaBuilderDeployProgress: (listen) => {
      listener = listen;
      return () => {};
    },
    // Answers with a promise that stays pending, which keeps the dialog in its deploying state for
    // as long as the test needs. A second deployment would replace both tell and end.
    lambdaBuilderDeployWorkflow: ({ deployId = '' }) => {
      tell = (step) => listener({ deployId, ...step });
      const ended = Promise.withResolvers<DeployResult>();
      end = ended.resolve;
      return ended.promise;
    },
    saveTextFile: save,
  });
});

const show = (onOpenChange = () => {}) =>
  render(inWindow(<LambdaBuilderDialog open onOpenChange={onOpenChange} bucketName="photos" />));

/**
 * Leaves the dialog with a running deployment whose function step has begun. The wait for the
 * progress heading makes sure that the deployment was requested, and tell assigned, before it is
 * called.
 */
async function deploy() {
  // Four clicks lead from the first step of the builder to the fifth, where the deploy button is.
  for (let step = 1; step < 5; step++) await button('Next →').click();
  await button('Deploy to AWS').click();
  await expect.element(builder.getByText('Deployment Progress')).toBeVisible();
  tell({ stepId: 'function', status: 'in_progress' });
}

test('a deployment that fails says where, why and what is left, and the report can be saved', async () => {
  await show();
  await deploy();
  // The step fails while the deployment itself is still pending. That gap is when the rollback
  // runs, and the dialog has to say so before the result arrives.
  tell({ stepId: 'function', status: 'failed', message: failed.error });
  await expect.element(builder.getByText(/What was made so far is taken back/)).toBeVisible();
  end(failed);
  const step = builder.getByRole('listitem').filter({ has: page.getByLabelText('Failed') });
  // The step's label and its message are separate elements, so their texts meet without a space.
  await expect.element(step).toHaveTextContent('Deploying Lambda functionYou may not do that');
  const report = builder.getByRole('region', { name: 'Deployment resource and cleanup report' });
  await expect
    .element(report)
    .toHaveTextContent(/Rollback needs manual cleanup.*Review and perform: delete function/);
  await expectAccessible(builder.element());
  await button('Download deployment report').click();
  // The saved text has to parse back to the very result that the api gave, with nothing lost or
  // added.
  const { name, text } = save.mock.lastCall![0];
  expect(name).toBe('corvane-lambda-deployment-report.json');
  expect(JSON.parse(text)).toEqual(failed);
  // The next try is reviewed anew.
  await expect.element(button('Deploy to AWS')).toBeEnabled();
});

test('whoever closes the builder during a deployment finds it again, and its report', async () => {
  const close = vi.fn();
  const { unmount } = await show(close);
  await deploy();
  await userEvent.keyboard('{Escape}');
  // Escape asks the owner to close, once and with false. The dialog is still rendered until the
  // test unmounts it.
  await expect.poll(() => close.mock.calls).toEqual([[false]]);
  await unmount();

  // A fresh dialog shares no component state with the first, so what it finds must have been kept
  // outside of it.
  await show();
  await expect
    .element(builder.getByText('photos-handler is being deployed: Deploying Lambda function…'))
    .toBeVisible();
  // Going on to the last step while the deployment runs brings up a review, which is waited for so
  // that the count taken next is settled.
  for (let step = 1; step < 5; step++) await button('Next →').click();
  await expect.element(builder.getByText('Rollback and cleanup plan')).toBeVisible();
  const reviews = preflight.mock.calls.length;
  // Settles the promise that the first, unmounted dialog had requested. The second one must still
  // learn of the failure.
  end(failed);
  await expect.element(builder.getByText('The deployment of photos-handler has failed')).toBeVisible();
  await expect.element(button('Download deployment report')).toBeVisible();
  // One more review than before shows that the end of the deployment made the earlier one stale,
  // without a click by the user.
  await expect.poll(() => preflight.mock.calls.length).toBe(reviews + 1);
  await button('Dismiss').click();
  await expect.element(button('Download deployment report')).not.toBeInTheDocument();
});
