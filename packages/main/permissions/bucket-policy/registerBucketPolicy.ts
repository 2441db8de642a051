import { isDeepStrictEqual } from 'node:util';
import {
  DeleteBucketPolicyCommand,
  GetBucketPolicyCommand,
  PutBucketPolicyCommand,
} from '@aws-sdk/client-s3';
import { bucketPolicyRequests } from '@corvane/bridge/permissions/bucketPolicy.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded } from '../../answer.ts';
import { registerHandlers } from '../../bridge.ts';
import { holdClient } from '../../connections/index.ts';
import { logged } from '../../loggedHandlers.ts';
import { readSetting } from '../../readSetting.ts';
import { type BucketSetting, removeSetting, writeSetting } from '../bucketSetting.ts';
import type { PermissionsServices } from '../services.ts';
import { trimmedBucketName } from '../trimmedBucketName.ts';
import { readPolicyText } from './policyText.ts';

/** Answers the window's requests for the policy of a bucket. */
export function registerBucketPolicy(requests: RequestRegistry, services: PermissionsServices): void {
  const policyOf = (bucketName: string): BucketSetting<string> => {
    const bucket = { Bucket: trimmedBucketName(bucketName) };
    const client = holdClient(services);
    return {
      client,
      name: 'the bucket policy',
      missing: 'NoSuchBucketPolicy',
      get: async () => {
        const { Policy } = await client().send(new GetBucketPolicyCommand(bucket));
        // To the client anything that comes is the policy.
        return /^\s*\{.*"Statement"/is.test(Policy ?? '') ? Policy : undefined;
      },
      put: (Policy) => client().send(new PutBucketPolicyCommand({ ...bucket, Policy })),
      remove: () => client().send(new DeleteBucketPolicyCommand(bucket)),
    };
  };

  const handlers = logged<typeof bucketPolicyRequests>({
    getBucketPolicy: ({ bucketName }) =>
      answerCoded('Unknown error getting bucket policy.', async () => ({
        policy: (await readSetting(policyOf(bucketName))) ?? null,
      })),

    getBucketPolicyStatus: ({ bucketName }) =>
      answerCoded('Unknown error checking bucket policy status.', async () => ({
        hasPolicy: (await readSetting(policyOf(bucketName))) !== undefined,
      })),

    putBucketPolicy: ({ bucketName, policy }) =>
      answerCoded('Unknown error updating bucket policy.', async () => {
        const setting = policyOf(bucketName);
        await writeSetting(setting, readPolicyText(policy), isSamePolicy);
        return {};
      }),

    deleteBucketPolicy: ({ bucketName }) =>
      answerCoded('Unknown error deleting bucket policy.', async () => {
        await removeSetting(policyOf(bucketName));
        return {};
      }),
  });
  registerHandlers(requests, bucketPolicyRequests)(handlers);
}

/** S3 may answer with other blanks and another order than it was given. */
function isSamePolicy(one: string, other: string): boolean {
  return isDeepStrictEqual(JSON.parse(one), JSON.parse(other));
}
