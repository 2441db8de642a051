import type { Page } from 'playwright-core';
import type { ServerAddress } from '../aws/environment.ts';

/** Signs in to a compatible server. The window takes that up when it loads again. */
export async function signInToServer(page: Page, server: ServerAddress): Promise<void> {
  const { endpoint, region, credentials } = server;
  const keys = { ...credentials, regionType: region, endpointUrl: endpoint, profileName: 'server' };
  const reply = await page.evaluate((given) => api.loginWithCredentials(given), keys);
  if (!reply.success) throw new Error(reply.error);
}

/** Lets a window that was never used before take up who has signed in, and opens a bucket. */
export async function openBucket(page: Page, bucketName: string): Promise<void> {
  await page.reload();
  await page.getByRole('button', { name: 'Skip for now' }).click();
  await page.getByRole('button', { name: `Select bucket: ${bucketName}` }).click();
}
