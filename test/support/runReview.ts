import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { connect } from './launchApp.ts';

/** The window in which the user decides on code or commands. The program's TMPDIR is to be this folder, which is its own. */
export async function findRunReview(temporaryFolder: string): Promise<Page> {
  const findProfile = () => readdirSync(temporaryFolder).find((name) => name.startsWith('corvane-window-'));
  await expect.poll(findProfile).toBeDefined();
  const context = await connect(join(temporaryFolder, findProfile()!));
  const page = context.pages()[0] ?? (await context.waitForEvent('page'));
  await page.getByRole('link', { name: 'Cancel' }).waitFor();
  return page;
}

/** Lets run what the window shows. In its first moment it takes no approval. */
export async function approveRun(page: Page): Promise<void> {
  const approve = page.getByRole('link', { name: /^(Execute code|Run command)$/ });
  const press = async () => {
    await approve.press('Enter').catch(() => {});
    return page.isClosed();
  };
  await expect.poll(press).toBe(true);
}
