/*
 * Applies a fix that the user has previewed and confirmed. The site is read and examined anew, and
 * the steps are taken only if the ETag, the fix and its fingerprint still agree with the preview.
 * They run one by one, and what they get done is recorded outside the `try`. A failure halfway is
 * therefore answered with the completed steps, the failed one, and the access control or function
 * noted so far.
 */
import type { ReplyOf } from '@corvane/bridge/declare.ts';
import type { SiteFixStep, siteDoctorRequests } from '@corvane/bridge/delivery/siteDoctor.ts';
import { holdClient, type QueryServices, uninterrupted } from '../../connections/index.ts';
import { extractAwsErrorCode, hasCode, isAccessDenied } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { failureOf } from '../../requests/answer.ts';
import { isFilled, requireConfirmation, requireInput } from '../../requests/inputs.ts';
import type { AskCloudFront } from '../cloudfront/askCloudFront.ts';
import { requireDistributionId } from '../cloudfront/distributions.ts';
import { examine, fingerprintOf } from './diagnose.ts';
import { readSite } from './readSite.ts';
import type { Site, Step } from './site.ts';
import { type Made, takeStep } from './takeStep.ts';

type Reply = ReplyOf<typeof siteDoctorRequests.cloudFrontDoctorApplyFix>;

/** The fix that the user has seen, by what the preview has told of it. */
type Wanted = Record<'distributionId' | 'fixId' | 'eTag' | 'fingerprint' | 'confirm', unknown>;

const distributionChanged =
  'The distribution changed after the preview. Run the doctor again to review the current configuration.';
const bucketChanged = 'The bucket policy or distribution changed after the preview. Run the doctor again.';

/** Mends what the user has seen, as long as nothing else has become of it. */
export async function applyFix(ask: AskCloudFront, services: QueryServices, wanted: Wanted): Promise<Reply> {
  const completed: SiteFixStep[] = [];
  // The same object goes to each step and into the reply, whether the fix succeeds or fails. Its
  // ETag is filled in before the first step.
  const made: Made = { eTag: '' };
  // Declared out here so that the `catch` can tell which step was under way. It stays undefined
  // when the failure came earlier, and the reply then names no failed step.
  let step: Step | undefined;
  try {
    return await ask(async (cloudFront) => {
      const { distributionId, fixId, eTag, fingerprint, confirm } = wanted;
      // Input is checked before anything is read from AWS.
      requireConfirmation(confirm, 'Review the fix preview and confirm before applying');
      requireInput(
        [distributionId, fixId, eTag, fingerprint].every(isFilled),
        'Distribution, fix, previewed ETag and fingerprint are required',
      );
      requireDistributionId(distributionId);
      const s3 = holdClient(services)();
      const site = await readSite(cloudFront, services, distributionId);
      const steps = stepsOf(site, wanted);
      made.eTag = site.eTag;
      // A distribution that signs its requests needs the policy that lets them in.
      await uninterrupted(async () => {
        // There is no `const` here on purpose: the loop sets the outer variable, and a new one
        // would hide the failed step from the `catch`. A step counts as completed only once
        // takeStep has resolved.
        for (step of steps) {
          await takeStep({ cloudFront, s3, distributionId }, step, made);
          completed.push(step.kind);
        }
      });
      return { success: true as const, fixId: fixId as string, completed, ...made };
    });
  } catch (error) {
    const { createdOacId, functionArn } = made;
    const { error: reason, code } = failureOf(explained(error, step?.kind), 'Unknown CloudFront error');
    const done = completed.length ? ` Completed before the failure: ${completed.join(', ')}.` : '';
    return {
      success: false,
      code,
      error: `${reason}${done}`,
      ...(step && { failedStep: step.kind }),
      completed,
      createdOacId,
      functionArn,
    };
  }
}

/**
 * Finds the steps by examining the site as it is now; the window sends only IDs and hashes, never
 * the steps. The ETag covers the distribution's configuration alone, so the fingerprint is needed
 * to notice that the steps have become different, for instance after a change to the bucket.
 */
function stepsOf(site: Site, { fixId, eTag, fingerprint }: Wanted): Step[] {
  requireInput(site.eTag === eTag, distributionChanged, 'STALE_PREVIEW');
  const fix = examine(site).find((look) => look.fix?.id === fixId)?.fix;
  requireInput(fix, 'This fix no longer applies. Run the doctor again.', 'STALE_PREVIEW');
  requireInput(fingerprintOf(site, fix) === fingerprint, bucketChanged, 'STALE_PREVIEW');
  return fix.steps;
}

/**
 * Changes that come between the check and a step surface as errors of that step, and get the same
 * code as a stale preview. A denied access is reworded only when a step was under way, and keeps
 * AWS's code and message.
 */
function explained(error: unknown, step: SiteFixStep | undefined): unknown {
  if (hasCode(error, 'PreconditionFailed')) return codedError('STALE_PREVIEW', distributionChanged);
  if (hasCode(error, 'SettingsChanged')) return codedError('STALE_PREVIEW', bucketChanged);
  if (!step || !isAccessDenied(error)) return error;
  const advice = `Access denied for ${step}. Check the active profile's permissions.`;
  return codedError(extractAwsErrorCode(error), `${advice} AWS: ${messageOf(error)}`);
}
