import type { LifecycleFix, LifecycleFixPreview } from '@corvane/bridge/bucket-settings/lifecycleFixes.ts';
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import type {
  AppliedFix,
  FixConfirmation,
  FixTarget,
  MoneyLeakFixPreview,
} from '@corvane/bridge/money-leaks/requests.ts';
import {
  buildLifecycleFixPreview,
  LifecycleFixError,
  lifecycleFingerprint,
  mergeLifecycleFix,
  readLifecycle,
  replaceRules,
  validateLifecycleFix,
} from '../../bucket-settings/index.ts';
import { holdClient, isAwsRegionName, type SignedIn } from '../../connections/index.ts';
import { hasCode, isAccessDenied } from '../../errors/awsErrors.ts';
import { failureOf } from '../../requests/answer.ts';
import { bucketNameFault } from '../../requests/inputs.ts';

/** What the window sends, before anybody has looked at it. */
type Sent<Input> = { [Name in keyof Input]?: unknown };

/** Shows what a fix would make of a bucket's lifecycle rules as they are now. */
export async function previewMoneyLeakFix(
  services: SignedIn,
  sent: Sent<FixTarget>,
  /** How many uploads to a bucket this program has not finished yet. */
  countOwnUploads: (bucketName: string) => Promise<number>,
): Promise<MoneyLeakFixPreview> {
  const { bucketName, region, fix } = validateTarget(sent);
  const { rules, smallestObjects } = await readRules({ client: holdClient(services), bucketName });
  const preview: LifecycleFixPreview = buildLifecycleFixPreview(rules, smallestObjects, fix);
  const own = fix.kind === 'abort-mpu' && !preview.noop ? await countOwnUploads(bucketName) : 0;
  if (own)
    preview.warnings.push(
      `Corvane itself has ${own} unfinished upload(s) to this bucket. Those that take longer than the chosen number of days end as well, and then begin anew.`,
    );
  return { bucketName, region, ...preview };
}

/**
 * Adds the rule of a fix to a bucket's own, after the user has seen what that changes. Refuses when the rules are others now,
 * or `isReviewed` does not know that they were shown to who is signed in.
 */
export async function applyMoneyLeakFix(
  services: SignedIn,
  sent: Sent<FixTarget & FixConfirmation>,
  isReviewed: (bucketName: string, fingerprint: string) => boolean,
): Promise<AppliedFix> {
  const { bucketName, fix } = validateTarget(sent);
  refuseUnless(
    sent.confirm === true,
    'CONFIRMATION_REQUIRED',
    'Review the lifecycle diff and confirm before applying',
  );
  const isWholeBucket = fix.kind === 'log-expiration' && !fix.prefix;
  refuseUnless(
    !isWholeBucket || sent.confirmWholeBucket === bucketName,
    'WHOLE_BUCKET_CONFIRMATION_REQUIRED',
    'This rule has no prefix, so it expires every current object in the bucket. Type the bucket name to confirm.',
  );
  const { expectedFingerprint: seen } = sent;
  refuseUnless(
    typeof seen === 'string' && /^[\da-f]{64}$/.test(seen),
    'InvalidParameter',
    'expectedFingerprint from the reviewed preview is required',
  );

  const bucket = { client: holdClient(services), bucketName };
  const before = await readRules(bucket);
  const fingerprint = lifecycleFingerprint(before.rules, before.smallestObjects);
  refuseUnless(fingerprint === seen && isReviewed(bucketName, seen), 'LifecycleChanged', changed);
  const { rules, noop, ruleId, idCollision, warnings } = mergeLifecycleFix(before.rules, fix);
  if (noop) return { bucketName, ruleId, noop, verified: true, warnings };

  try {
    await replaceRules(bucket, before.rules, rules);
  } catch (error) {
    // Somebody was there between the look and the change.
    refuseUnless(!hasCode(error, 'SettingsChanged'), 'LifecycleChanged', changed);
    // S3 has taken the rules, and is slow to tell them.
    if (!hasCode(error, 'NotToldYet')) throw error;
  }
  const expected = [...before.rules.flatMap(({ ID }) => ID ?? []), ruleId];
  const verified = await readRules(bucket).then(
    (after) => expected.every((id) => after.rules.some(({ ID }) => ID === id)),
    () => false,
  );
  return { bucketName, ruleId, noop, verified, warnings, idCollision, resultingRuleCount: rules.length };
}

const changed =
  "The bucket's lifecycle configuration changed after you reviewed the diff. Review the new diff before applying.";

/** The reply to a fix that failed, with the rights that it needs where one of them is missing. */
export function fixFailure(error: unknown, ...rights: readonly string[]): CodedFailure {
  const failure = failureOf(error, `${rights.at(-1)} failed`);
  return isAccessDenied(error)
    ? { ...failure, error: `Access denied. Your IAM principal needs ${rights.join(' and ')}.` }
    : failure;
}

function validateTarget({ bucketName, region, fix }: Sent<FixTarget>): FixTarget {
  refuseUnless(!bucketNameFault(bucketName), 'InvalidParameter', 'A valid bucketName is required');
  refuseUnless(isAwsRegionName(region), 'InvalidParameter', 'A valid AWS Region is required');
  const valid: LifecycleFix = validateLifecycleFix(fix);
  return { bucketName: bucketName as string, region, fix: valid };
}

async function readRules(bucket: Parameters<typeof readLifecycle>[0]) {
  return (await readLifecycle(bucket)) ?? { rules: [], smallestObjects: undefined };
}

function refuseUnless(holds: unknown, code: string, message: string): asserts holds {
  if (!holds) throw new LifecycleFixError(code, message);
}
