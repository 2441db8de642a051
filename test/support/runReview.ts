import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { connect } from './launchApp.ts';

export interface RunReview {
  page: Page;
  /** Lets run what the window shows. */
  approve(): Promise<void>;
}

/** The window in which the user decides on code or commands. The program's TMPDIR is to be this folder, which is its own. */
export async function findRunReview(temporaryFolder: string): Promise<RunReview> {
  const profiles = () => readdirSync(temporaryFolder).filter((name) => name.startsWith('corvane-window-'));
  await until('The review did not open.', () => profiles().length === 1);
  const context = await connect(join(temporaryFolder, profiles()[0]!));
  const page = context.pages()[0] ?? (await context.waitForEvent('page'));
  const approve = page.getByRole('link', { name: /^(Execute code|Run command)$/ });
  await approve.waitFor();
  return {
    page,
    async approve() {
      // In its first moment the window takes no approval.
      await until('The review did not close.', async () => {
        await approve.press('Enter').catch(() => {});
        return page.isClosed();
      });
      await until('The review left its folder.', () => profiles().length === 0);
    },
  };
}

async function until(otherwise: string, isDone: () => boolean | Promise<boolean>): Promise<void> {
  const deadline = Date.now() + 30_000;
  while (!(await isDone())) {
    if (Date.now() > deadline) throw new Error(otherwise);
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}
