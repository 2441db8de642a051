import { partition } from '@aws-sdk/core/client';

/** Whose websites have a hyphen before the Region in their address. All others have a dot. */
const hyphenatedRegions = new Set([
  'us-east-1',
  'us-west-1',
  'us-west-2',
  'eu-west-1',
  'ap-southeast-1',
  'ap-southeast-2',
  'ap-northeast-1',
  'sa-east-1',
  'us-gov-west-1',
]);

/** Where AWS shows a bucket's website. It knows plain HTTP only. */
export function websiteUrl(bucketName: string, region: string): string {
  const sign = hyphenatedRegions.has(region) ? '-' : '.';
  return `http://${bucketName}.s3-website${sign}${region}.${partition(region).dnsSuffix}`;
}

/** Whether an address is exactly one of those. */
export function isWebsiteUrl({ href, hostname }: URL): boolean {
  const [, bucketName, region] =
    /^([a-z0-9.-]+)\.s3-website[.-]([a-z]{2,}(?:-[a-z]+)+-\d+)\./.exec(hostname) ?? [];
  return Boolean(bucketName && region) && href === `${websiteUrl(bucketName!, region!)}/`;
}
