/*
 * Answers the window's requests to read, check, replace and delete the policy of a bucket. Each
 * handler builds its setting with policyOf; the two that read use it directly, while the two that
 * change hand it to replaceSeen with the policy that the user saw and the one that is wanted.
 */
import { bucketPolicyRequests } from '@corvane/bridge/permissions/bucketPolicy.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { replaceSeen } from '../../s3/settings/replaceSeen.ts';
import type { PermissionsServices } from '../services.ts';
import { trimmedBucketName } from '../trimmedBucketName.ts';
import { policySetting } from './policySetting.ts';
import { readPolicyText } from './policyText.ts';

/** Answers the window's requests for the policy of a bucket. */
export function registerBucketPolicy(requests: RequestRegistry, services: PermissionsServices): void {
  // The name is trimmed here, so all four requests treat it alike.
  const policyOf = (name: string) => policySetting(holdClient(services), trimmedBucketName(name));

  const handlers = logged<typeof bucketPolicyRequests>({
    getBucketPolicy: ({ bucketName }) =>
      answerCoded('Unknown error getting bucket policy.', async () => ({
        policy: await policyOf(bucketName).read(),
      })),

    // The whole policy is read for this. A read that fails is answered as a failure and not as a
    // bucket without a policy.
    getBucketPolicyStatus: ({ bucketName }) =>
      answerCoded('Unknown error checking bucket policy status.', async () => ({
        hasPolicy: (await policyOf(bucketName).read()) !== null,
      })),

    putBucketPolicy: ({ bucketName, policy, seen }) =>
      answerCoded('Unknown error updating bucket policy.', async () => {
        // The order decides which fault is told when there are several: the bucket name, then the
        // policy, then seen.
        const setting = policyOf(bucketName);
        const wanted = readPolicyText(policy);
        requireSeen(seen);
        await replaceSeen(setting, () => ({ seen, wanted }));
        return {};
      }),

    deleteBucketPolicy: ({ bucketName, seen }) =>
      answerCoded('Unknown error deleting bucket policy.', async () => {
        const setting = policyOf(bucketName);
        requireSeen(seen);
        // For policySetting a wanted null means a delete command, where text would be put.
        await replaceSeen(setting, () => ({ seen, wanted: null }));
        return {};
      }),
  });
  registerHandlers(requests, bucketPolicyRequests)(handlers);
}

/**
 * Null is a valid answer, for a user who saw a bucket without a policy. A missing seen is refused,
 * since there would be nothing to compare with the current policy.
 */
function requireSeen(seen: unknown): asserts seen is string | null {
  requireInput(seen === null || typeof seen === 'string', 'seen must be the policy that was read, or null.');
}
