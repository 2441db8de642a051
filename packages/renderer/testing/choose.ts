import { page } from 'vitest/browser';

/** Chooses from the list of the field with this name. */
export async function choose(field: string, option: string): Promise<void> {
  await page.getByRole('combobox', { name: field, exact: true }).click();
  await page.getByRole('option', { name: option, exact: true }).click();
}
