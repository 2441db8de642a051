import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { connect } from './launchApp.ts';

export interface RunReview {
  page: Page;
  /** Lets run what the window shows. */
  approve(): Promise<void>;
}

/** The window in which the user decides on code or commands. The program's TMPDIR is to be this folder, which is its own. */
export async function findRunReview(temporaryFolder: string): Promise<RunReview> {
  const profiles = () => readdirSync(temporaryFolder).filter((name) => name.startsWith('corvane-window-'));
  await expect.poll(profiles).toHaveLength(1);
  const context = await connect(join(temporaryFolder, profiles()[0]!));
  const page = context.pages()[0] ?? (await context.waitForEvent('page'));
  const approve = page.getByRole('link', { name: /^(Execute code|Run command)$/ });
  await approve.waitFor();
  return {
    page,
    async approve() {
      // In its first moment the window takes no approval.
      const press = async () => {
        await approve.press('Enter').catch(() => {});
        return page.isClosed();
      };
      await expect.poll(press).toBe(true);
      await expect.poll(profiles).toEqual([]);
    },
  };
}
