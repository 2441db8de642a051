import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { editPolicy, expectAccessible, inWindow, unsavedEdits } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { inspectorStore } from '../../window/index.ts';
import { PermissionsPanel } from './PermissionsPanel.tsx';

const tab = (name: string) => page.getByRole('tab', { name });

afterEach(() => inspectorStore.setState(inspectorStore.getInitialState()));

test('a tab is chosen by Enter alone, leads to its own full editor, and asks about unsaved edits', async () => {
  const openFullEditor = vi.fn();
  await render(
    inWindow(
      <>
        <PermissionsPanel bucketName="photos" openFullEditor={openFullEditor} />
        <QuestionHost />
      </>,
    ),
  );
  await tab('ACL').click();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(tab('Policy')).toHaveFocus();
  await expect.element(tab('ACL')).toHaveAttribute('aria-selected', 'true');
  await userEvent.keyboard('{Enter}');
  await expect.element(tab('Policy')).toHaveAttribute('aria-selected', 'true');
  await expectAccessible();
  await page.getByRole('button', { name: 'Open full editor' }).first().click();
  expect(openFullEditor).toHaveBeenCalledExactlyOnceWith('policy');

  editPolicy();
  await tab('CORS').click();
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent('You have unsaved bucket policy changes.');
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(tab('Policy')).toHaveAttribute('aria-selected', 'true');
  expect(unsavedEdits()).toEqual(['edited']);
});
