/*
 * Queues three questions with one press and answers them by the confirm button, Escape and Cancel.
 * It checks that each waits for the one before it, which answer each promise gets, and where the
 * focus ends.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { askToConfirm, Button, QuestionHost } from './index.ts';

const button = (name: string) => page.getByRole('button', { name });

test('asks one question after the other and gives the focus back', async () => {
  const answers: string[] = [];
  const ask = (title: string) =>
    askToConfirm({ title, message: 'Your edits are lost.', confirmLabel: 'Discard' }).then((yes) =>
      answers.push(`${title} ${yes}`),
    );
  await render(
    <>
      <Button
        onClick={() => {
          // No promise is awaited here, so all three questions are queued before the first is
          // answered.
          for (const title of ['First', 'Second', 'Third']) ask(title);
        }}
      >
        Leave
      </Button>
      <QuestionHost />
    </>,
  );
  await button('Leave').click();

  await expect.element(page.getByRole('alertdialog')).toHaveAccessibleName('First');
  await expect.element(button('Cancel')).toHaveFocus();
  await button('Discard').click();
  await expect.element(page.getByRole('alertdialog')).toHaveAccessibleName('Second');
  await expect.element(button('Cancel')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('alertdialog')).toHaveAccessibleName('Third');
  await button('Cancel').click();
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();

  expect(answers).toEqual(['First true', 'Second false', 'Third false']);
  // `Leave` had the focus when the first question opened, and has it again after the last.
  await expect.element(button('Leave')).toHaveFocus();
});
