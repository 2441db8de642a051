import { partition } from '@aws-sdk/core/client';

/** Where AWS shows a bucket's website. It knows plain HTTP only. */
export function websiteUrl(bucketName: string, region: string): string {
  const sign = region === 'us-east-1' ? '-' : '.';
  return `http://${bucketName}.s3-website${sign}${region}.${partition(region).dnsSuffix}`;
}

/** Whether an address is exactly one of those. */
export function isWebsiteUrl({ href, hostname }: URL): boolean {
  const [, bucketName, region] =
    /^([a-z0-9.-]+)\.s3-website[.-]([a-z]{2,}(?:-[a-z]+)+-\d+)\./.exec(hostname) ?? [];
  return Boolean(bucketName && region) && href === `${websiteUrl(bucketName!, region!)}/`;
}
