/*
 * Copies the configuration of a staging distribution onto its primary. Both are read first to
 * check their roles and get their ETags, and the update is tied to those two versions. If the
 * outcome has to be looked up, the primary is read again and compared with the staging one. A
 * failed precondition becomes an error that asks the user to refresh.
 */
import { isDeepStrictEqual } from 'node:util';
import type { CloudFront } from '@aws-sdk/client-cloudfront';
import { isPreconditionFailedError } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { isFilled, requireConfirmation, requireInput } from '../../requests/inputs.ts';
import { requireDistributionId } from '../cloudfront/distributions.ts';
import { sendOrLook } from '../cloudfront/sendOrLook.ts';

type Wanted = Record<'primaryDistributionId' | 'stagingDistributionId' | 'confirm', unknown>;

/** Gives a distribution the configuration that was tried out on its staging distribution. */
export async function promoteStaging(
  cloudFront: CloudFront,
  { primaryDistributionId: Id, stagingDistributionId: StagingDistributionId, confirm }: Wanted,
): Promise<{ distribution: unknown; eTag: string }> {
  requireConfirmation(confirm, 'Review and confirm staging promotion');
  const isPair = isFilled(Id) && isFilled(StagingDistributionId) && Id !== StagingDistributionId;
  requireInput(isPair, 'Distinct primary and staging distribution IDs are required', 'ValidationError');
  requireDistributionId(Id);
  requireDistributionId(StagingDistributionId);
  const read = (id: string) => cloudFront.getDistribution({ Id: id });
  const [primary, staging] = await Promise.all([read(Id), read(StagingDistributionId)]);
  // Optional throughout, as the SDK types allow a response without a distribution. Such a staging
  // reply fails the check for the staging mark.
  const configOf = ({ Distribution }: typeof primary) => Distribution?.DistributionConfig;
  requireInput(
    !configOf(primary)?.Staging,
    'The primary distribution cannot itself be a staging distribution',
    'ValidationError',
  );
  requireInput(
    configOf(staging)?.Staging,
    'The selected staging distribution is not marked as staging',
    'ValidationError',
  );
  requireInput(
    primary.ETag && staging.ETag,
    'CloudFront did not return both distribution ETags',
    'UnknownError',
  );
  // CloudFront expects both ETags in one value, the primary's first, so a change to either
  // distribution stops the promotion.
  const IfMatch = `${primary.ETag},${staging.ETag}`;
  try {
    const { Distribution, ETag = '' } = await sendOrLook(
      () => cloudFront.updateDistributionWithStagingConfig({ Id, StagingDistributionId, IfMatch }),
      async () => {
        const found = await read(Id);
        // Both signs are needed: a new ETag alone could come from someone else's update, and equal
        // behaviors alone could have been there before. The staging side is the copy read at the
        // start.
        const behaviors = [found, staging].map((each) => configOf(each)?.DefaultCacheBehavior);
        return found.ETag !== primary.ETag && isDeepStrictEqual(...(behaviors as [unknown, unknown]))
          ? found
          : undefined;
      },
    );
    return { distribution: Distribution, eTag: ETag };
  } catch (error) {
    // Only a version conflict gets the message about refreshing; other errors keep their own form.
    if (!isPreconditionFailedError(error)) throw error;
    throw codedError('PreconditionFailed', 'A distribution changed during review. Refresh and try again.');
  }
}
