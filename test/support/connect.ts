/*
 * Fills in and submits the connection dialog from the home page. The address can differ from the
 * server's own, for example to go through another port, while region and keys still come from
 * `server`.
 */
import type { Page } from 'playwright-core';
import type { ServerAddress } from '../aws/environment.ts';
import { approveCosts } from './approveCosts.ts';

/** Connects to a compatible server as a user does, and is signed in there afterwards. */
export async function connect(page: Page, server: ServerAddress, endpoint = server.endpoint): Promise<void> {
  await page.getByRole('button', { name: 'Home' }).click();
  await page.getByRole('button', { name: 'S3-compatible', exact: true }).click();
  const dialog = page.getByRole('dialog', { name: 'S3-compatible connection' });
  await dialog.getByLabel('S3-compatible endpoint URL').fill(endpoint);
  await dialog.getByRole('textbox', { name: /signing region/i }).fill(server.region);
  await dialog.getByLabel('Compatible access key ID').fill(server.credentials.accessKeyId);
  await dialog.getByLabel('Compatible secret access key').fill(server.credentials.secretAccessKey);
  // With HTTPS the dialog must be told to accept a self-signed certificate, and the risk has its
  // own checkbox.
  if (endpoint.startsWith('https:')) {
    await dialog.getByRole('button', { name: 'Private CA or self-signed certificate' }).click();
    await dialog.getByRole('checkbox', { name: 'Allow self-signed certificate' }).click();
    await dialog.getByRole('checkbox', { name: 'I understand the risk' }).click();
  }
  await dialog.getByRole('button', { name: 'Test & connect' }).click();
  await approveCosts(page);
  // The dialog goes away once connecting has succeeded, so callers can use the page right after
  // this.
  await dialog.waitFor({ state: 'detached' });
}
