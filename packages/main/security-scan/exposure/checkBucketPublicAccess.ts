/*
 * Runs three checks on a bucket's own settings, one after another, and gathers the results in one
 * `BucketExposure`. Each check pairs a reading function with the finding to tell when that read is
 * denied. A reader answers an empty list when its setting is in order, and the loop decides about
 * the errors that it lets through: a denial becomes a low finding, something the server does not
 * know becomes a name in `notChecked`, and the rest ends the whole run.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { areKeysRefused, hasCode, isAccessDenied, isDefiniteRefusal } from '../../errors/awsErrors.ts';
import { policySetting, readAcl, readPublicAccessBlock } from '../../permissions/index.ts';
import { isPolicyPublic } from './isPolicyPublic.ts';
import type { NewFinding } from './newFinding.ts';
import { protectingFlags } from './protectingFlags.ts';
import { publicGrantsIn } from './publicGrants.ts';

interface BucketExposure {
  findings: NewFinding[];
  /** What this server does not know. */
  notChecked: string[];
}

interface Check {
  /** For the user, as in "Block Public Access". */
  name: string;
  find(client: S3Client, bucket: string): Promise<NewFinding[]>;
  /** What is told where the user may not read the setting. */
  denied: Pick<NewFinding, 'category' | 'detector' | 'evidence'>;
}

/** Finds what is public of a bucket itself. What the user may not read is a finding, too. */
export async function checkBucketPublicAccess(client: S3Client, bucket: string): Promise<BucketExposure> {
  const exposure: BucketExposure = { findings: [], notChecked: [] };
  for (const { name, find, denied } of checks) {
    try {
      exposure.findings.push(...(await find(client, bucket)));
    } catch (error) {
      // The denial is asked for first, so that a missing right is told as a finding even on a
      // compatible server, whatever `isUnknownHere` would say of it.
      if (isAccessDenied(error)) exposure.findings.push({ ...denied, severity: 'low' });
      else if (isUnknownHere(client, error)) exposure.notChecked.push(name);
      else throw error;
    }
  }
  return exposure;
}

/** Whether a compatible server does not know what it was asked for. */
function isUnknownHere({ config }: S3Client, error: unknown): boolean {
  // Refused keys and a missing bucket tell nothing about what the server knows, so they stay
  // errors. Without a custom endpoint, no error counts as unknown.
  if (!config.isCustomEndpoint || areKeysRefused(error) || hasCode(error, 'NoSuchBucket')) return false;
  return hasCode(error, 'InvalidResponse') || isDefiniteRefusal(error);
}

/**
 * The order here is also that of the findings and names in the result.
 */
const checks: readonly Check[] = [
  {
    name: 'Block Public Access',
    find: findOpenBlock,
    denied: {
      category: 'bpa_unknown',
      detector: 'Block Public Access (unknown)',
      evidence: 'Cannot read BPA configuration — IAM principal is missing s3:GetBucketPublicAccessBlock',
    },
  },
  {
    name: 'Bucket policy',
    find: findPublicPolicy,
    denied: {
      category: 'bucket_policy_unknown',
      detector: 'Bucket policy (unknown)',
      evidence:
        'Cannot read bucket policy — IAM principal is missing s3:GetBucketPolicy / s3:GetBucketPolicyStatus',
    },
  },
  {
    name: 'Bucket ACL',
    find: findPublicAcl,
    denied: {
      category: 'bucket_acl_unknown',
      detector: 'Bucket ACL (unknown)',
      evidence: 'Cannot read bucket ACL — IAM principal is missing s3:GetBucketAcl',
    },
  },
];

async function findOpenBlock(client: S3Client, bucket: string): Promise<NewFinding[]> {
  const block = await readPublicAccessBlock(client, bucket);
  const finding = { category: 'bpa_disabled', detector: 'Block Public Access' };
  if (!block)
    return [
      { ...finding, severity: 'high', evidence: 'No Block Public Access configuration on this bucket' },
    ];
  // A flag that is absent counts as off, and a single one is enough for a finding. On a custom
  // endpoint BlockPublicAcls is not among those looked at, so it is not reported there.
  const off = protectingFlags(client).filter((flag) => !block[flag]);
  if (!off.length) return [];
  return [{ ...finding, severity: 'medium', evidence: `Disabled flags: ${off.join(', ')}` }];
}

const longestExcerpt = 240;

async function findPublicPolicy(client: S3Client, bucket: string): Promise<NewFinding[]> {
  if (!(await isPolicyPublic(client, bucket))) return [];
  // The text only serves as evidence. If it cannot be read, the finding must still be told, so the
  // error is dropped and a fixed sentence takes its place.
  const policy = await policySetting(() => client, bucket)
    .read()
    .catch(() => null);
  const evidence = policy ?? 'Bucket policy grants public access';
  return [
    {
      category: 'public_bucket_policy',
      detector: 'Public bucket policy',
      severity: 'high',
      evidence: evidence.length > longestExcerpt ? `${evidence.slice(0, longestExcerpt)}…` : evidence,
    },
  ];
}

async function findPublicAcl(client: S3Client, bucket: string): Promise<NewFinding[]> {
  try {
    const { grants } = await readAcl(client, bucket);
    // Each public grant becomes a finding of its own: a bucket that everyone may read and write
    // gives two.
    return publicGrantsIn(grants).map(({ severity, text, group }) => ({
      category: 'public_bucket_acl',
      detector: 'Public bucket ACL grant',
      severity,
      evidence: `${text} (${group})`,
    }));
  } catch (error) {
    // Where lists are turned off, they give nobody a right, so there is nothing to tell.
    if (hasCode(error, 'AccessControlListNotSupported')) return [];
    throw error;
  }
}
