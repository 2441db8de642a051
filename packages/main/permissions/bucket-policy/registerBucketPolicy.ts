import {
  DeleteBucketPolicyCommand,
  GetBucketPolicyCommand,
  PutBucketPolicyCommand,
} from '@aws-sdk/client-s3';
import { bucketPolicyRequests } from '@corvane/bridge/permissions/bucketPolicy.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { isSamePolicy } from '../../s3/settings/isSamePolicy.ts';
import { readSetting } from '../../s3/settings/readSetting.ts';
import { replaceSeen, type WholeSetting } from '../../s3/settings/replaceSeen.ts';
import type { PermissionsServices } from '../services.ts';
import { trimmedBucketName } from '../trimmedBucketName.ts';
import { readPolicyText } from './policyText.ts';

/** Answers the window's requests for the policy of a bucket. */
export function registerBucketPolicy(requests: RequestRegistry, services: PermissionsServices): void {
  const policyOf = (name: string): WholeSetting<string | null> => {
    const bucketName = trimmedBucketName(name);
    const bucket = { Bucket: bucketName };
    const client = holdClient(services);
    const get = async () => {
      const { Policy } = await client().send(new GetBucketPolicyCommand(bucket));
      // To the client anything that comes is the policy.
      return /^\s*\{.*"Statement"/is.test(Policy ?? '') ? Policy : undefined;
    };
    return {
      client,
      bucketName,
      // The permission to write logs is added to it under the same name.
      name: 'policy',
      read: async () =>
        (await readSetting({ name: 'the bucket policy', missing: 'NoSuchBucketPolicy', get })) ?? null,
      write: (Policy) =>
        Policy === null
          ? new DeleteBucketPolicyCommand(bucket)
          : new PutBucketPolicyCommand({ ...bucket, Policy }),
      isSame: isSamePolicy,
    };
  };

  const handlers = logged<typeof bucketPolicyRequests>({
    getBucketPolicy: ({ bucketName }) =>
      answerCoded('Unknown error getting bucket policy.', async () => ({
        policy: await policyOf(bucketName).read(),
      })),

    getBucketPolicyStatus: ({ bucketName }) =>
      answerCoded('Unknown error checking bucket policy status.', async () => ({
        hasPolicy: (await policyOf(bucketName).read()) !== null,
      })),

    putBucketPolicy: ({ bucketName, policy, seen }) =>
      answerCoded('Unknown error updating bucket policy.', async () => {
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
        await replaceSeen(setting, () => ({ seen, wanted: null }));
        return {};
      }),
  });
  registerHandlers(requests, bucketPolicyRequests)(handlers);
}

function requireSeen(seen: unknown): asserts seen is string | null {
  requireInput(seen === null || typeof seen === 'string', 'seen must be the policy that was read, or null.');
}
