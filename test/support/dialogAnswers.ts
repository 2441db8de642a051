import { basename } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';

/** What the user does when a message box or a chooser opens. */
export type DialogAnswer =
  /** Presses the button with this label. */
  | { press: string }
  /** Chooses these paths, all of them in one folder. */
  | { choose: [string, ...string[]] }
  /** Names the file to save, in the place of one that is there. */
  | { save: string };

/** Answers the program's dialogs as they open, one after another, and leaves those open for which no answer is left. */
export function answerDialogs(context: BrowserContext, answers: readonly DialogAnswer[]): void {
  const waiting = [...answers];
  context.on('page', async (page) => {
    try {
      await page.locator('main.message-box, main.chooser').waitFor();
      const answer = waiting.shift();
      if (answer) await give(page, answer);
    } catch (error) {
      // Another kind of window, or one that closed as soon as it was answered.
      if (!page.isClosed()) throw error;
    }
  });
}

async function give(page: Page, answer: DialogAnswer): Promise<void> {
  if ('press' in answer) {
    await page.getByRole('button', { name: answer.press, exact: true }).click();
  } else if ('save' in answer) {
    await page.getByRole('textbox', { name: 'Name' }).fill(answer.save);
    await page.keyboard.press('Enter');
    // Without an old file the chooser closes instead.
    await page.getByRole('button', { name: 'Replace' }).click();
  } else {
    const [first, ...others] = answer.choose;
    await page.keyboard.press('Control+L');
    await page.keyboard.insertText(first);
    await page.keyboard.press('Enter');
    const file = page.locator('[aria-selected=true]', { hasText: basename(first) });
    const folder = page.locator('[aria-current=location]', { hasText: basename(first) });
    await file.or(folder).waitFor();
    for (const path of others) {
      await page.getByRole('option', { name: basename(path) }).click({ modifiers: ['ControlOrMeta'] });
    }
    await page.locator('button.primary').click();
  }
}
