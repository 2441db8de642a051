import type { Locator, Page } from 'playwright-core';

/** Opens the builder of functions for a bucket as a user does, and answers it once it knows the bucket's Region. */
export async function openLambdaBuilder(page: Page, bucket: string): Promise<Locator> {
  await page.getByRole('button', { name: `Select bucket: ${bucket}`, exact: true }).click();
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  await page.getByRole('menuitem', { name: 'Developer tools' }).click();
  await page.getByRole('button', { name: /^Lambda Builder/ }).click();
  const builder = page.getByRole('dialog', { name: 'Lambda Builder' });
  await builder.getByRole('list', { name: 'Steps' }).waitFor();
  return builder;
}
