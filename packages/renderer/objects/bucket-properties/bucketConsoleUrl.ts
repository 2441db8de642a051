import { partition } from '@aws-sdk/core/client';

/** The AWS Management Console of each part of AWS that has a public one. */
const consoles: Partial<Record<string, string>> = {
  aws: 'console.aws.amazon.com',
  'aws-cn': 'console.amazonaws.cn',
  'aws-us-gov': 'console.amazonaws-us-gov.com',
};

/** The bucket's page in the AWS Management Console, where that is known. */
export function bucketConsoleUrl(bucketName: string, region: string): string | undefined {
  const host = consoles[partition(region).name];
  return host && `https://${host}/s3/buckets/${encodeURIComponent(bucketName)}?region=${region}`;
}
