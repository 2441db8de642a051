/*
 * Drives the builder's dialog in a browser, with the answers of the API replaced through
 * `answerApi`. The tests walk through the steps as a user would and look at what is kept, refused
 * or reported on the way. Two of the last ones cover drawing errors, one with the error boundary
 * by itself and one with the whole dialog. Storage, endpoint and answers are shared between tests,
 * so they are set anew before each one.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, readOnlyProfile } from '../../testing/index.ts';
import { LambdaBuilderGuard } from './LambdaBuilderGuard.tsx';
import { LambdaSectionErrorBoundary } from './LambdaSectionErrorBoundary.tsx';

/**
 * A locator searches anew at each use, so it can be made before the dialog is drawn.
 */
const builder = page.getByRole('dialog', { name: 'Lambda Builder' });
const press = (name: string | RegExp) => builder.getByRole('button', { name }).click();
const show = () =>
  render(inWindow(<LambdaBuilderGuard open onOpenChange={() => {}} bucketName="my.photos" />));

beforeEach(() => {
  // A draft left by another test would be restored at the start and replace the proposed names.
  localStorage.clear();
  // One test below sets another server, with which the builder only says that it needs AWS.
  credentialsStore.setState({ endpointUrl: undefined });
  answerApi({
    getBucketRegion: async () => ({ success: true, region: 'eu-west-1' }),
    // The list fails unless a test answers otherwise, so most walks also show that the builder
    // works without it.
    lambdaBuilderListFunctions: async () => ({ success: false, error: 'Not allowed to list' }),
    lambdaBuilderCheckCode: async () => ({ success: true, diagnostics: [] }),
  });
});

test('leads from step to step, and each can be used by everybody', async () => {
  await show();
  // Proposed from the bucket: in `my.photos` the dot becomes a hyphen, then `-handler` is added.
  await expect.element(builder.getByLabelText('Function Name')).toHaveValue('my-photos-handler');
  await expect.element(builder.getByText('Not allowed to list')).toBeVisible();
  // The space makes the name invalid, so `goOn` stays at this step and shows the fault.
  await builder.getByLabelText('Function Name').fill('two words');
  await press('Next →');
  await expect.element(builder.getByText('Function name can only contain')).toBeVisible();
  await builder.getByLabelText('Function Name').fill('thumbs');
  // Opened first, so that the accessibility check covers these settings too.
  await builder.getByRole('button', { name: /^Advanced settings/ }).click();
  await expectAccessible(builder.element());

  await press('Next →');
  await builder.getByRole('radio', { name: 'Replication' }).click();
  await builder.getByRole('checkbox', { name: 'All Replication Events' }).click();
  await expect.element(builder.getByRole('checkbox', { name: 'All Replication Events' })).toBeChecked();
  await expect.element(builder.getByRole('radio', { name: 'EventBridge rule' })).toBeDisabled();
  await builder.getByRole('radio', { name: 'SQS buffer' }).click();
  await builder.getByLabelText('Batch size').clear();
  // Goes to the field that has the focus after `clear`, key by key: it has to bear being empty,
  // then 5, then 50.
  await userEvent.keyboard('50');
  await expect.element(builder.getByLabelText('Batch size')).toHaveValue(50);
  await expectAccessible(builder.element());

  await press('Next →');
  await expect.element(builder.getByRole('textbox', { name: 'Handler code' })).toBeVisible();
  await expectAccessible(builder.element());
  // Not searched for until it is used, after the CDK tab has been opened.
  const template = builder.getByRole('textbox', { name: 'stack.ts' });
  await builder.getByRole('tab', { name: 'CDK' }).click();
  await expect.element(template).toHaveTextContent("from 'aws-cdk-lib'");

  await press('Next →');
  // `fill` takes the brace as it is, while `userEvent.keyboard` would read it as the start of a
  // key's name. Alone it is unfinished JSON.
  await builder.getByRole('textbox', { name: 'Payload JSON' }).fill('{');
  await expect.element(builder.getByText('Invalid payload')).toBeVisible();
  await expect.element(builder.getByRole('button', { name: 'Run handler locally' })).toBeDisabled();
  await expectAccessible(builder.element());
  // Who goes back finds all as it was left.
  await press('← Back');
  // The open tab is kept as `codeTab` in the builder's state and not in the step, so it outlasts
  // the way there and back.
  await expect.element(template).toBeVisible();
  await press('Next →');
  await expect.element(builder.getByRole('textbox', { name: 'Payload JSON' })).toHaveValue('{');
});

test('goes on to the next step after a simulation', async () => {
  answerApi({
    lambdaBuilderSimulate: async () => ({ success: true, result: 'done', logs: [], durationMs: 5 }),
  });
  await show();
  // The defaults pass the checks, so three presses lead past the events and the code to the
  // simulation.
  for (let step = 0; step < 3; step++) await press('Next →');
  await press('Run handler locally');
  await expect.element(builder.getByText('Simulation passed')).toBeVisible();
  await press('Next →');
  await expect.element(builder.getByText('Deployment Summary')).toBeVisible();
  const save = vi.fn<typeof api.saveTextFile>(async () => ({ success: true, filePath: '/home/me/file' }));
  answerApi({ saveTextFile: save });
  await press('Handler Code');
  await press('IaC Template');
  // A save may come after its press has returned, so the calls are polled. Each becomes a pair of
  // the file's name and whether its text has the function's name in it, in the order of the
  // presses.
  await expect
    .poll(() => save.mock.calls.map(([{ name, text }]) => [name, text.includes('my-photos-handler')]))
    .toEqual([
      ['index.ts', true],
      ['stack.ts', true],
    ]);
  // By then, the handler may be another one.
  await press('← Back');
  await expect.element(builder.getByRole('button', { name: 'Run handler locally' })).toBeEnabled();
  await expect.element(builder.getByText('Simulation passed')).not.toBeInTheDocument();
});

test('a read-only profile shows what would be deployed, and why it is not', async () => {
  answerApi({
    ...readOnlyProfile,
    // Stands for an account in which the checks before a deployment fail; the step has to show
    // that error beside the read-only notice.
    lambdaBuilderPreflight: async () => ({ success: false, error: 'No role' }),
  });
  await show();
  for (let step = 0; step < 4; step++) await press('Next →');
  await expect.element(builder.getByText('No role')).toBeVisible();
  await builder.getByRole('button', { name: 'Deploy to AWS' }).hover();
  // Searched for in the whole page, as a tooltip need not be drawn inside the dialog.
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('This profile is read-only');
});

test('folds the functions away where there is no room for them', async () => {
  const { innerWidth, innerHeight } = window;
  // Registered before the size changes, so that the old one returns even when an expectation
  // fails.
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  await page.viewport(800, 700);
  await show();
  const problem = builder.getByText('Not allowed to list');
  await expect.element(builder.getByRole('button', { name: 'Expand sidebar' })).toBeVisible();
  // The text may stay in the document while folded, so this asks for visibility and not for
  // absence.
  await expect.element(problem).not.toBeVisible();
  await press('Expand sidebar');
  await expect.element(problem).toBeVisible();
  await expectAccessible(builder.element());
  await press('Collapse sidebar');
  await expect.element(problem).not.toBeVisible();
  // The list was last folded by hand at a width of 800; at 1200 it has to show without a press.
  await page.viewport(1200, 700);
  await expect.element(problem).toBeVisible();
});

test('keeps what was written for each language, and says when a draft has no room', async () => {
  await show();
  await press('Next →');
  await press('Next →');
  const editor = builder.getByRole('textbox', { name: 'Handler code' });
  await editor.fill('export const handler = 1;');
  // Leads straight back to the first step, from where two presses reach the code again.
  await press(/Configure/);
  await builder.getByRole('radio', { name: 'Python 3.14' }).click();
  await press('Next →');
  await press('Next →');
  // `edits` has an entry for each language. Python has none yet, so its generated handler shows,
  // while the text for Node.js waits until that runtime is chosen again.
  await expect.element(editor).toHaveTextContent('import boto3');
  await press(/Configure/);
  await builder.getByRole('radio', { name: 'Node.js 22.x' }).click();
  await press('Next →');
  await press('Next →');
  await expect.element(editor).toHaveTextContent('export const handler = 1;');

  // `setItem` belongs to the prototype; a property set on `localStorage` itself would be taken for
  // an entry to store.
  const full = vi.spyOn(Object.getPrototypeOf(localStorage), 'setItem').mockImplementation(() => {
    throw new Error('The storage is full');
  });
  await press('Save Draft');
  // Relies on the draft being written by the time the press is over. Restored before the
  // expectation, so that a failure there does not leave the storage replaced.
  full.mockRestore();
  await expect.element(page.getByText('The draft could not be saved')).toBeVisible();
});

test('Escape ends the list of completions, and not the builder', async () => {
  await show();
  await press('Next →');
  await press('Next →');
  await builder.getByRole('textbox', { name: 'Handler code' }).click();
  // Goes to the end of the code, opens a new line and types the beginning of a name, which brings
  // up the list.
  await userEvent.keyboard('{Control>}{End}{/Control}{Enter}GetObjectC');
  const completions = builder.getByRole('listbox', { name: 'Completions' });
  await expect.element(completions).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(completions).not.toBeInTheDocument();
  // A question here would mean that Escape had gone on to the builder with its unsaved text.
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
});

test('says on other servers that it needs AWS', async () => {
  credentialsStore.setState({ endpointUrl: 'https://s3.example.com' });
  await show();
  await expect.element(builder.getByText('Lambda Builder needs AWS')).toBeVisible();
});

/**
 * Throws for one step only, so the same child can fail first and be drawn later.
 */
function Broken({ step }: { step: string }) {
  if (step === 'code') throw new Error('No editor');
  return <p>All well</p>;
}

test('a step that cannot be drawn leaves the others', async () => {
  // React reports errors caught by a boundary on the console; these are expected.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const steps = (step: string) => (
    <LambdaSectionErrorBoundary section="The Code step" resetKey={step}>
      <Broken step={step} />
    </LambdaSectionErrorBoundary>
  );
  const { rerender } = await render(steps('code'));
  await expect.element(page.getByRole('alert')).toHaveTextContent("The Code step couldn't be displayed");
  // Key and step change together: the boundary gets a reason to drop its alert, and the child no
  // longer throws.
  await rerender(steps('events'));
  await expect.element(page.getByText('All well')).toBeVisible();
});

test('a builder that cannot be drawn leaves the window', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // A `null` among the functions makes the drawing itself fail, unlike an answer with `success:
  // false`. The alert has to appear inside the dialog, which therefore still stands.
  answerApi({ lambdaBuilderListFunctions: async () => ({ success: true, functions: [null as never] }) });
  await show();
  await expect.element(builder.getByRole('alert')).toHaveTextContent("Lambda Builder couldn't be displayed");
  answerApi({ lambdaBuilderListFunctions: async () => ({ success: true, functions: [] }) });
});
