import type { Page } from 'playwright-core';

/** Accepts what the review of costs and permissions shows before an operation. */
export async function approveCosts(page: Page): Promise<void> {
  await page.getByRole('checkbox', { name: 'Acknowledge estimated AWS charges' }).click();
  await page.getByRole('button', { name: 'Continue with operation' }).click();
}
