/*
 * Checks the legal texts twice: drawn in a browser, where links and requests switch between them,
 * and as plain markdown, where links and filled-in details are tested.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../testing/index.ts';
import { LegalScreen } from './LegalScreen.tsx';
import { legalDocuments } from './legalDocuments.ts';

test('the texts link to each other, and their tables are tables', async () => {
  await page.viewport(1000, 700);
  const screen = await render(<LegalScreen initialDocId="eula" request={1} />);
  const title = (name: string) => page.getByRole('heading', { name, level: 1 });
  await expect.element(title('End-User License Agreement')).toBeVisible();
  await page.getByRole('link', { name: 'Privacy Policy' }).first().click();
  await expect.element(title('Privacy Policy')).toBeVisible();
  await expect.element(page.getByRole('table').first()).toBeVisible();
  await expectAccessible(document.body);
  // The document is the same as before; only the new `request` brings it back after the link was
  // followed.
  await screen.rerender(<LegalScreen initialDocId="eula" request={2} />);
  await expect.element(title('End-User License Agreement')).toBeVisible();
});

test('every link of a text leads somewhere, and the maker is filled in', () => {
  const siblings = legalDocuments.map(({ fileName }) => fileName);
  for (const { markdown } of legalDocuments) {
    // Finds placeholders left in braces, and the word that `replace` writes for a name without a
    // value.
    expect(markdown).not.toMatch(/\{\w+\}|undefined/);
    // Takes the address out of each `[text](address)`. One without https or mailto has to be a
    // sibling's file name, such as `privacy-policy.md`.
    for (const [, address = ''] of markdown.matchAll(/\]\(([^)]+)\)/g))
      if (!/^(https|mailto):/.test(address)) expect(siblings).toContain(address);
  }
});
