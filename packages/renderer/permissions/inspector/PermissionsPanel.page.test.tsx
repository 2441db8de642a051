/*
 * Checks how the permissions panel moves between its cards: by keyboard, with unsaved edits, and
 * while a save is still under way. The panel, the questions and the edits meet only through
 * stores, so the tests render a `QuestionHost` beside the panel and sometimes act on the stores
 * directly.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, editPolicy, expectAccessible, inWindow, unsavedEdits } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { confirmDiscardInspectorChanges, inspectorStore } from '../../window/index.ts';
import { PermissionsPanel } from './PermissionsPanel.tsx';

const tab = (name: string) => page.getByRole('tab', { name });

// The chosen tab lives in a store that outlasts the rendered panel, so without this the next test
// would start on the tab this one ended on.
afterEach(() => inspectorStore.setState(inspectorStore.getInitialState()));

test('a tab is chosen by Enter alone, leads to its own full editor, and asks about unsaved edits', async () => {
  const openFullEditor = vi.fn();
  // The wrapper can take focus by script but not by Tab. It is where the focus is expected once
  // the element that had it is gone.
  await render(
    inWindow(
      <>
        <div tabIndex={-1} data-testid="inspector">
          <PermissionsPanel bucketName="photos" openFullEditor={openFullEditor} />
        </div>
        <QuestionHost />
      </>,
    ),
  );
  await tab('ACL').click();
  // Arrow keys move only the focus, as the tabs are activated by hand: passing over a tab must
  // neither read its setting nor ask about edits.
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(tab('Policy')).toHaveFocus();
  await expect.element(tab('ACL')).toHaveAttribute('aria-selected', 'true');
  await userEvent.keyboard('{Enter}');
  await expect.element(tab('Policy')).toHaveAttribute('aria-selected', 'true');
  await expectAccessible();
  // The header's button comes before anything in the card, so the first match is the one that
  // passes on the shown tab.
  await page.getByRole('button', { name: 'Open full editor' }).first().click();
  expect(openFullEditor).toHaveBeenCalledExactlyOnceWith('policy');

  editPolicy();
  await tab('CORS').click();
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent('You have unsaved bucket policy changes.');
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(tab('Policy')).toHaveAttribute('aria-selected', 'true');
  expect(unsavedEdits()).toEqual(['edited']);

  // The keyboard stays here, though what had it goes with the tab.
  const inTab = page.getByRole('tabpanel').getByRole('button').first();
  await expect.element(inTab).toBeVisible();
  (inTab.element() as HTMLElement).focus();
  // Switches through the store because a click on the tab would take the focus out of the card. It
  // is not awaited, since the question has to be answered in the next step.
  void inspectorStore.getState().setPermissionsTab('cors');
  await question.getByRole('button', { name: 'Discard changes' }).click();
  await expect.element(tab('CORS')).toHaveAttribute('aria-selected', 'true');
  // The focused button went away with the Policy card, and the focus must not be lost with it.
  await expect.element(page.getByTestId('inspector')).toHaveFocus();
});

test('what others have changed is read of the bucket that was saved, whichever is shown by then', async () => {
  // Keeps the save under way until `answer()` is called, long enough to show another bucket in
  // between.
  const { promise: answered, resolve: answer } = Promise.withResolvers<void>();
  const buckets = { photos: { IgnorePublicAcls: false }, logs: { IgnorePublicAcls: true } };
  answerApi({
    getPublicAccessBlock: async ({ bucketName }) => ({
      success: true,
      config: buckets[bucketName as keyof typeof buckets],
    }),
    // Refuses whatever is sent, so the save is bound to read the setting again and ask.
    async putPublicAccessBlock() {
      await answered;
      return { success: false, code: 'SettingsChanged', error: 'Changed.' };
    },
  });
  inspectorStore.setState({ permissionsTab: 'pab' });
  const show = (bucketName: string) =>
    inWindow([
      <PermissionsPanel key="panel" bucketName={bucketName} openFullEditor={() => {}} />,
      <QuestionHost key="questions" />,
    ]);
  const { rerender } = await render(show('photos'));
  const ignored = page.getByRole('switch', { name: 'Ignore public ACLs' });
  await ignored.click();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  // Nothing can call back what is on its way, so nobody is told that it was discarded.
  await expect.element(page.getByRole('button', { name: 'Discard changes' })).toBeDisabled();
  await expect(confirmDiscardInspectorChanges()).resolves.toBe(true);
  // The cards are keyed by bucket, so `logs` gets a card of its own, while the save of `photos`
  // goes on with the `refetch` it started with.
  await rerender(show('logs'));
  await expect.element(ignored).toBeChecked();
  answer();
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent('The Public Access Block of photos was changed elsewhere');
  // 'off' tells the two buckets apart: `photos` has `IgnorePublicAcls: false`, and a reading of
  // `logs` would have said that it is on.
  await expect.element(question).toHaveTextContent('Ignore public ACLs: off');
  await question.getByRole('button', { name: 'Cancel' }).click();
});
