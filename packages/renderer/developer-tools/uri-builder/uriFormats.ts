import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { arnPartition, httpsUrls } from '../../text/s3Addresses.ts';

/** One way to write where something lies. */
export interface UriFormat {
  label: string;
  value: string;
}

/** The ways to write where an object lies, or the bucket itself without a key, as they were typed. */
export function uriFormats({ bucketName, key }: ObjectAddress, typedRegion: string): UriFormat[] {
  const region = typedRegion.trim().toLowerCase() || 'us-east-1';
  const place = key ? `${bucketName}/${key}` : bucketName;
  const { pathStyle, virtualHosted } = httpsUrls({ bucketName, key }, region);
  return [
    { label: 'S3 URI', value: `s3://${place}` },
    { label: 'ARN', value: `arn:${arnPartition(region)}:s3:::${place}` },
    { label: 'HTTPS (path-style)', value: pathStyle },
    ...(virtualHosted ? [{ label: 'HTTPS (virtual-hosted)', value: virtualHosted }] : []),
  ];
}
