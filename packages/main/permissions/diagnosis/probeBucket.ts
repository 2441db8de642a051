/*
 * Asks S3 for the settings of a bucket that bear on access, and turns each answer into a probe
 * with a value and a sentence to show. The looks only know how to read a good reply; `probe` runs
 * them with a time limit and turns any error into a failed probe. The policy is looked at
 * separately, as that needs the action and resource that were tried.
 */
import {
  GetBucketEncryptionCommand,
  GetBucketOwnershipControlsCommand,
  GetBucketPolicyCommand,
  GetBucketPolicyStatusCommand,
  GetBucketRequestPaymentCommand,
  GetPublicAccessBlockCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { PermissionProbe } from '@corvane/bridge/permissions/diagnosis.ts';
import { findDenials } from './findDenials.ts';
import { askSoon, failedProbe, type Patience } from './probe.ts';

type Found = Required<Pick<PermissionProbe, 'value' | 'detail'>>;
type Look = (client: S3Client, bucket: { Bucket: string }, patience: Patience) => Promise<Found>;

/** By the names under which the analysis looks for them. */
const looks: Record<string, Look> = {
  'Public Access Block': async (client, bucket, patience) => {
    const reply = await client.send(new GetPublicAccessBlockCommand(bucket), patience);
    const value = reply.PublicAccessBlockConfiguration ?? null;
    return {
      value,
      detail: value
        ? `Bucket BPA: ${JSON.stringify(value)}`
        : 'No bucket-level Public Access Block configuration.',
    };
  },
  'Object Ownership': async (client, bucket, patience) => {
    const { OwnershipControls } = await client.send(new GetBucketOwnershipControlsCommand(bucket), patience);
    // Only the first rule is read; without one the value stays undefined and the detail says so.
    const value = OwnershipControls?.Rules?.[0]?.ObjectOwnership;
    return { value, detail: value ? `Object Ownership is ${value}.` : 'Object Ownership was not returned.' };
  },
  'Default encryption': async (client, bucket, patience) => {
    const reply = await client.send(new GetBucketEncryptionCommand(bucket), patience);
    // The empty list stands in for a missing configuration, so `rule` is undefined and the value
    // becomes null.
    const [rule] = reply.ServerSideEncryptionConfiguration?.Rules ?? [];
    const value = rule?.ApplyServerSideEncryptionByDefault ?? null;
    const key = value?.KMSMasterKeyID;
    return {
      value,
      detail: value
        ? `${value.SSEAlgorithm}${key ? ` with key ${key}` : ''}.`
        : 'No default encryption rule was returned.',
    };
  },
  'Requester Pays': async (client, bucket, patience) => {
    const { Payer } = await client.send(new GetBucketRequestPaymentCommand(bucket), patience);
    // Any other payer, or none in the reply, counts as the bucket owner.
    const value = Payer === 'Requester';
    return { value, detail: value ? 'Requester Pays is enabled.' : 'Bucket owner pays requests.' };
  },
  'Bucket policy status': async (client, bucket, patience) => {
    const { PolicyStatus } = await client.send(new GetBucketPolicyStatusCommand(bucket), patience);
    // A reply without a status counts as not public.
    const value = PolicyStatus?.IsPublic === true;
    return {
      value,
      detail: `AWS ${value ? 'evaluates' : 'does not evaluate'} the bucket policy as public.`,
    };
  },
};

/** Reads the settings of a bucket that can deny access, all at once. What cannot be read says why. */
export async function probeBucket(getClient: () => S3Client, bucketName: string): Promise<PermissionProbe[]> {
  // The probes keep the order of `looks`, whichever answer comes first. As `probe` catches what
  // its look throws, one failure does not cost the others.
  const probes = Object.entries(looks).map(([name, look]) => probe(name, look, getClient, bucketName));
  return await Promise.all(probes);
}

/** Looks for what denies an action in the bucket's policy. */
export async function probePolicy(
  getClient: () => S3Client,
  bucketName: string,
  attempt: Parameters<typeof findDenials>[1],
): Promise<PermissionProbe> {
  const look: Look = async (client, bucket, patience) => {
    // A reply without a policy is read as "{}", which has no statements and so denies nothing. If
    // S3 answers with an error instead, the probe fails.
    const { Policy = '{}' } = await client.send(new GetBucketPolicyCommand(bucket), patience);
    // Denials limited to some users or conditions are included; the value keeps `isLimited`, which
    // the detail does not mention.
    const value = findDenials(Policy, attempt);
    const detail = value.length
      ? `Denied by the statement ${value.map(({ statement }) => statement).join(', ')}.`
      : `No statement denies ${attempt.action} here.`;
    return { value, detail };
  };
  return await probe('Bucket policy', look, getClient, bucketName);
}

async function probe(
  name: string,
  look: Look,
  getClient: () => S3Client,
  Bucket: string,
): Promise<PermissionProbe> {
  try {
    // The client is fetched inside the `try`, so a connection that is no longer valid also ends as
    // a failed probe.
    const found = await askSoon((patience) => look(getClient(), { Bucket }, patience));
    return { name, status: 'ok', ...found };
  } catch (error) {
    return failedProbe(name, error, 'Probe failed');
  }
}
