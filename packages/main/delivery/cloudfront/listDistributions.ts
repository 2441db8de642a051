import type { CloudFront, DistributionSummary } from '@aws-sdk/client-cloudfront';
import { extractAwsErrorCode, isAccessDenied } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { readPages } from './readPages.ts';

/** Lists all distributions of the account. */
export async function listDistributions(cloudFront: CloudFront): Promise<DistributionSummary[]> {
  try {
    return await readPages(
      async (page) => (await cloudFront.listDistributions(page)).DistributionList,
      'CloudFront returned a repeated distribution marker',
    );
  } catch (error) {
    if (!isAccessDenied(error)) throw error;
    const advice = "Check the active profile's permissions.";
    throw codedError(
      extractAwsErrorCode(error),
      `Access denied for cloudfront:ListDistributions. ${advice} AWS: ${messageOf(error)}`,
    );
  }
}
