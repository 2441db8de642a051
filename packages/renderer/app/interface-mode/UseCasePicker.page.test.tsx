/*
 * Drives the use case picker in a real browser page and reads the results from the interface mode
 * store. One test walks through choosing, reopening and showing everything; the other checks when
 * the picker opens by itself. Both share the stores, which are reset before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible } from '../../testing/index.ts';
import { interfaceModeStore } from '../../window/index.ts';
import { UseCasePicker } from './UseCasePicker.tsx';
import { useFirstRunPicker } from './useFirstRunPicker.ts';

const picker = page.getByRole('dialog', { name: 'What do you use S3 for?' });
const box = (name: string) => picker.getByRole('checkbox', { name });

beforeEach(() => {
  // The second argument replaces the whole state instead of merging, so no choice leaks from the
  // test before.
  interfaceModeStore.setState(interfaceModeStore.getInitialState(), true);
  credentialsStore.setState({ buckets: [] });
});

test('what the user picks decides what the window shows', async () => {
  await render(<UseCasePicker />);
  interfaceModeStore.getState().openPicker();
  await expect.element(box('Files & sharing')).toHaveFocus();
  await expectAccessible();

  // Space unticks the focused Files box, the only one ticked, which leaves the selection empty.
  await userEvent.keyboard(' ');
  await expect.element(picker.getByRole('status')).toHaveTextContent('Pick at least one');
  await expect.element(picker.getByRole('button', { name: 'Continue' })).toBeDisabled();
  // Clicking the description must tick the box too, as the whole card is its label.
  await picker.getByText('Protect, audit, recover and configure buckets.').click();
  await box('Data & analytics').click();
  // Keeps the element itself, because the locator finds nothing once the dialog has gone.
  const proceed = picker.getByRole('button', { name: 'Continue' }).element();
  await userEvent.click(proceed);
  await expect.element(picker).not.toBeInTheDocument();
  // What the user sees of it while the dialog fades.
  expect(proceed).toHaveTextContent('Continue');
  // Security was ticked first, but the result follows the order of useCaseIds.
  expect(interfaceModeStore.getState()).toMatchObject({
    mode: 'essentials',
    useCases: ['data', 'security'],
    firstRunComplete: true,
  });

  interfaceModeStore.getState().openPicker();
  await expect.element(box('Data & analytics')).toBeChecked();
  await picker.getByRole('button', { name: 'Show everything' }).click();
  expect(interfaceModeStore.getState()).toMatchObject({ mode: 'everything', useCases: ['data', 'security'] });
});

function FirstRun({ isBusy, dialog }: { isBusy: boolean; dialog: boolean }) {
  useFirstRunPicker(isBusy);
  return (
    <>
      <UseCasePicker />
      {dialog && <div role="dialog" aria-label="Sign in" />}
    </>
  );
}

test('a new user is asked once buckets are listed and nothing else is open', async () => {
  answerApi({ getAppVersion: async () => '1.2.0' });
  const view = await render(<FirstRun isBusy={false} dialog />);
  credentialsStore.setState({ buckets: ['photos'] });
  // Outlasts the hook's first look after 400 ms, which finds the other dialog and tries again 1000
  // ms later. The 2000 ms timeout below leaves room for that second look.
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(interfaceModeStore.getState().pickerOpen).toBe(false);

  await view.rerender(<FirstRun isBusy={false} dialog={false} />);
  await expect.element(picker, { timeout: 2000 }).toBeVisible();
  await picker.getByRole('button', { name: 'Skip for now' }).click();
  // Skipping also completes the first run, so the user is not asked again.
  expect(interfaceModeStore.getState()).toMatchObject({ useCases: ['files'], firstRunComplete: true });
});
