/*
 * Brings a window from sign-in to an open bucket; the steps build on one another, since the
 * buttons are looked for only after the reload.
 */
import type { Page } from 'playwright-core';
import type { ServerAddress } from '../aws/environment.ts';

/** Signs in, lets the window take that up, and opens the bucket. */
export async function openBucket(page: Page, server: ServerAddress, bucketName: string): Promise<void> {
  const { endpoint, region, credentials } = server;
  const keys = { ...credentials, regionType: region, endpointUrl: endpoint, profileName: 'bench' };
  const reply = await page.evaluate((given) => api.loginWithCredentials(given), keys);
  // A refused sign-in comes back as a reply, so it is thrown here.
  if (!reply.success) throw new Error(reply.error);
  await page.reload();
  await page.getByRole('button', { name: 'Skip for now' }).click();
  await page.getByRole('button', { name: `Select bucket: ${bucketName}` }).click();
}
