/*
 * Gathers the pages of the distribution list into one array, and passes `permitted` the name of
 * the right that the listing needs.
 */
import type { CloudFront, DistributionSummary } from '@aws-sdk/client-cloudfront';
import { permitted } from './permitted.ts';
import { readPages } from './readPages.ts';

/** Lists all distributions of the account. */
export async function listDistributions(cloudFront: CloudFront): Promise<DistributionSummary[]> {
  return await permitted('cloudfront:ListDistributions', () =>
    readPages(
      async (page) => (await cloudFront.listDistributions(page)).DistributionList,
      'CloudFront returned a repeated distribution marker',
    ),
  );
}
