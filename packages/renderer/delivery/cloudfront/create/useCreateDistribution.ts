/*
 * Carries a filled-in form through to a working distribution. A run checks the form, has it
 * reviewed, finds the origin's host, makes an access control if the bucket is to be signed for,
 * creates the distribution and lastly merges a statement into the bucket's policy. That statement
 * names the distribution's ARN, which is why the policy cannot come earlier. If only the policy
 * step fails, the distribution stays and the statement is kept in `missing`, to be applied by
 * hand.
 */
import { readerPolicy, withReader } from '@corvane/bridge/delivery/readerPolicy.ts';
import { useState } from 'react';
import { messageOf } from '../../../answers/messageOf.ts';
import { usePutBucketPolicy } from '../../../permissions/index.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../../requests/index.ts';
import { httpsUrls } from '../../../text/s3Addresses.ts';
import { useToast } from '../../../ui/index.ts';
import { touchedByDistributions } from '../useDistributions.ts';
import {
  configOf,
  controlNameFor,
  type DistributionForm,
  formFault,
  reviewOf,
  signedBucket,
} from './distributionForm.ts';

/** A bucket that the new distribution cannot read yet, and the policy that would let it. */
export interface MissingPolicy {
  /**
   * Set when the policy could not be merged; it stays until `forgetMissing` is called.
   */
  bucketName: string;
  text: string;
}

/** Makes a distribution of the form, and lets it read its bucket. `onDone` hears that nothing is left to do. */
export function useCreateDistribution(onDone: () => void) {
  const { push } = useToast();
  const [missing, setMissing] = useState<MissingPolicy>();
  const locate = useChange({ request: (bucketName: string) => api.getBucketRegion({ bucketName }) });
  const createControl = useChange({
    request: (control: { name: string; description: string }) => api.createOriginAccessControl(control),
    reason: 'Could not create Origin Access Control',
  });
  const deleteControl = useChange({ request: (id: string) => api.deleteOriginAccessControl({ id }) });
  const readPolicy = useChange({
    request: (bucketName: string) => api.getBucketPolicy({ bucketName }),
    reason: 'Could not read the existing bucket policy',
  });
  const putPolicy = usePutBucketPolicy();
  const createDistribution = useChange({
    request: (config: ReturnType<typeof configOf>) => api.createDistribution(config),
    reason: 'Could not create distribution',
  });

  const create = useChange({
    review: reviewOf,
    name: 'Create distribution',
    touches: touchedByDistributions,
    async request(form: DistributionForm) {
      // Undefined for a custom or unsigned origin, and then no access control is made and
      // `configOf` leaves its id out.
      const bucket = signedBucket(form);
      // An unsigned bucket needs its regional host too, so this goes by the origin type and not by
      // `bucket`.
      const host = form.originType === 's3' ? await hostOf(form.bucket) : form.domain.trim();
      const control =
        bucket &&
        (await createControl({ name: controlNameFor(bucket), description: `OAC for S3 bucket ${bucket}` }));
      const controlId = control ? control.id : undefined;
      try {
        const { distribution } = await createDistribution(configOf(form, { host, controlId }));
        return { success: true as const, arn: distribution.ARN };
      } catch (error) {
        // One that a distribution needs all the same stays: CloudFront refuses to delete it.
        if (controlId) deleteControl(controlId).catch(() => {});
        // The first error goes on to the caller, whatever becomes of the deletion: that is not
        // awaited, and its own failure is swallowed.
        throw error;
      }
    },
  });

  /** By way of its own Region: S3 sends those who ask elsewhere for a new bucket on to itself, where they are refused. */
  const hostOf = async (bucketName: string) => {
    const { region } = await locate(bucketName);
    // Only the host is wanted, as an origin's `DomainName` has neither scheme nor path.
    return new URL(httpsUrls({ bucketName, key: '' }, region).virtualHosted!).host;
  };

  const allowReading = async (bucketName: string, arn: string) => {
    const policy = readerPolicy(bucketName, arn);
    try {
      const { policy: seen } = await readPolicy(bucketName);
      // The policy is merged with what was just read, because S3 replaces a bucket policy whole
      // and would otherwise lose the other statements.
      await putPolicy({ bucketName, policy: withReader(seen, policy), seen });
      return true;
    } catch (error) {
      // Shows the lone statement, not the merged policy, since the existing policy may be what
      // could not be read.
      setMissing({ bucketName, text: JSON.stringify(policy, null, 2) });
      push({
        variant: 'warning',
        title: 'Distribution created — policy needs attention',
        message: messageOf(error, 'Apply the displayed bucket-policy statement manually.'),
      });
      return false;
    }
  };

  const { run, isPending } = useSingleFlight(async (form: DistributionForm) => {
    const fault = formFault(form);
    if (fault) return push({ variant: 'error', ...fault });
    try {
      const { arn } = await create(form);
      const bucket = signedBucket(form);
      // On false, `allowReading` has already shown its warning, so neither the success message nor
      // `onDone` may follow; the form stays for `missing` to be seen.
      if (bucket && !(await allowReading(bucket, arn))) return;
      push({
        variant: 'success',
        title: 'Distribution created',
        message: bucket
          ? 'OAC access was merged into the existing S3 bucket policy.'
          : 'Distribution created successfully',
      });
      onDone();
    } catch (error) {
      // Declining the review is a choice and not a failure, so it passes without a message.
      if (error instanceof ReviewDeclined) return;
      push({ variant: 'error', title: 'Creation Failed', message: messageOf(error, 'Unknown error') });
    }
  });
  return { create: run, isPending, missing, forgetMissing: () => setMissing(undefined) };
}
