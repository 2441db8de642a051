import { partition } from '@aws-sdk/core/client';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { credentialsStore, regionStore } from '../connections/index.ts';

/** Where an object lies for programs that speak S3. */
export function objectUri({ bucketName, key }: ObjectAddress): string {
  return `s3://${bucketName}/${key}`;
}

/** An object's name in policies. */
export function objectArn({ bucketName, key }: ObjectAddress): string {
  return `${bucketArn(bucketName)}/${key}`;
}

/** A bucket's name in policies, in the partition of the selected Region. */
export function bucketArn(bucketName: string): string {
  return `arn:${arnPartition()}:s3:::${bucketName}`;
}

/** What ARNs in a Region begin with after "arn:". */
export function arnPartition(region = selectedRegion()): string {
  const { endpointUrl } = credentialsStore.getState();
  // Servers other than AWS write their own ARNs as AWS does in most Regions.
  return partition(endpointUrl ? 'us-east-1' : region).name;
}

/** The name in a bucket's ARN. Any other text stays as it is. */
export function nameInArn(arn: string): string {
  return arn.replace(/^arn:[^:]+:s3:::/, '');
}

/** An object's address on the web: at the server that the active connection leads to, or at AWS. */
export function objectHttpsUrl(object: ObjectAddress): string {
  const { endpointUrl, forcePathStyle } = credentialsStore.getState();
  const { pathStyle, virtualHosted } = httpsUrls(object, selectedRegion());
  // Names with dots are in no server's certificate, and those of old buckets can have capitals.
  const canLeadHost = /^[a-z0-9-]+$/.test(object.bucketName);
  return (endpointUrl && forcePathStyle !== false) || !canLeadHost ? pathStyle : (virtualHosted ?? pathStyle);
}

/**
 * The addresses on the web of an object, or of the bucket itself without a key: with the bucket in the path, and before the
 * server's name if it has one. The Region counts at AWS only.
 */
export function httpsUrls(
  { bucketName, key }: ObjectAddress,
  region: string,
): { pathStyle: string; virtualHosted: string | undefined } {
  const { endpointUrl } = credentialsStore.getState();
  const server = endpointUrl
    ? new URL(endpointUrl).href.replace(/\/$/, '')
    : `https://s3.${region}.${partition(region).dnsSuffix}`;
  const path = key && `/${key.split('/').map(encodeURIComponent).join('/')}`;
  const [protocol, place] = server.split('//');
  const hasName = !/^(\[.*\]|[\d.]+)(:\d+)?(\/|$)/.test(place!);
  return {
    pathStyle: `${server}/${bucketName}${path}`,
    virtualHosted: hasName ? `${protocol}//${bucketName}.${place}${path}` : undefined,
  };
}

function selectedRegion(): string {
  return regionStore.getState().region || 'us-east-1';
}
