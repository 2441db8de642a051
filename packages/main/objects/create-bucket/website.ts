import {
  GetBucketPolicyCommand,
  GetBucketWebsiteCommand,
  PutBucketPolicyCommand,
  PutBucketWebsiteCommand,
} from '@aws-sdk/client-s3';
import type { NewBucketOptions } from '@corvane/bridge/objects/createBucket.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { toBucketArn } from '../../s3/bucketArn.ts';
import { partitionOf } from '../../s3/partitionOf.ts';
import { requireTakenOver, type StageWork } from './newBucket.ts';

/** Whether the user wants a public website. */
export function isWebsite({ staticWebsiteHosting }: NewBucketOptions): boolean {
  return staticWebsiteHosting?.enabled === true;
}

/** The keys of the page that stands for a folder, and of the one for what is missing. */
export function pagesOf({ staticWebsiteHosting }: NewBucketOptions): { index: string; error: string } {
  const { indexDocument, errorDocument } = staticWebsiteHosting ?? {};
  return { index: indexDocument?.trim() || 'index.html', error: errorDocument?.trim() ?? '' };
}

/** Lets S3 show the bucket as a website. */
export const configureWebsite: StageWork = async ({ client, bucketName: Bucket, options }) => {
  if (!isWebsite(options)) return 'skipped';
  const { index, error } = pagesOf(options);
  const WebsiteConfiguration = {
    IndexDocument: { Suffix: index },
    ...(error && { ErrorDocument: { Key: error } }),
  };
  await client().send(new PutBucketWebsiteCommand({ Bucket, WebsiteConfiguration }));
  const { IndexDocument, ErrorDocument } = await client().send(new GetBucketWebsiteCommand({ Bucket }));
  requireTakenOver(
    IndexDocument?.Suffix === index,
    'Static website verification returned a different index document.',
  );
  requireTakenOver(
    !error || ErrorDocument?.Key === error,
    'Static website verification returned a different error document.',
  );
  return 'success';
};

/** Lets everybody read all objects. */
export const allowReading: StageWork = async ({
  client,
  bucketName: Bucket,
  region,
  options,
  isCompatible,
}) => {
  if (!isWebsite(options)) return 'skipped';
  // Servers other than AWS write ARNs as AWS does in most Regions.
  const partition = isCompatible ? 'aws' : partitionOf(region);
  const statement = {
    Sid: 'PublicReadGetObject',
    Effect: 'Allow',
    Principal: '*',
    Action: 's3:GetObject',
    Resource: `${toBucketArn(Bucket, partition)}/*`,
  };
  const policy = { Version: '2012-10-17', Statement: [statement] };
  await client().send(new PutBucketPolicyCommand({ Bucket, Policy: JSON.stringify(policy) }));
  const { Policy } = await client().send(new GetBucketPolicyCommand({ Bucket }));
  const found: unknown[] = [JSON.parse(Policy || '{}').Statement].flat();
  requireTakenOver(
    found.some((one) => isRecord(one) && isSame(one, statement)),
    'Public website policy verification did not find the expected read-only statement.',
  );
  return 'success';
};

/** Some servers give back a policy in other words: lists in place of single texts, and all users as all AWS accounts. */
function isSame(found: Record<string, unknown>, wanted: Record<string, string>): boolean {
  const { Principal: principal } = found;
  const Principal = isRecord(principal) ? principal.AWS : principal;
  return ['Effect', 'Principal', 'Action', 'Resource'].every((name) =>
    [{ ...found, Principal }[name]].flat().includes(wanted[name]),
  );
}
