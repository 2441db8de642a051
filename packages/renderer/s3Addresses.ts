import { partition } from '@aws-sdk/core/client';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { credentialsStore, regionStore } from './connections/index.ts';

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

/** What ARNs in the selected Region begin with after "arn:". */
export function arnPartition(): string {
  const { endpointUrl } = credentialsStore.getState();
  // Servers other than AWS write their own ARNs as AWS does in most Regions.
  return partition(endpointUrl ? 'us-east-1' : selectedRegion()).name;
}

/** The name in a bucket's ARN. Any other text stays as it is. */
export function nameInArn(arn: string): string {
  return arn.replace(/^arn:[^:]+:s3:::/, '');
}

/** An object's address on the web: at the server that the active connection leads to, or at AWS. */
export function objectHttpsUrl({ bucketName, key }: ObjectAddress): string {
  const { endpointUrl, forcePathStyle } = credentialsStore.getState();
  const region = selectedRegion();
  const server = new URL(endpointUrl || `https://s3.${region}.${partition(region).dnsSuffix}`);
  const path = `/${key.split('/').map(encodeURIComponent).join('/')}`;
  const start = server.href.replace(/\/$/, '');
  if ((endpointUrl && forcePathStyle !== false) || !canLeadHost(bucketName, server))
    return `${start}/${bucketName}${path}`;
  return start.replace('//', `//${bucketName}.`) + path;
}

/** Names with dots are in no server's certificate, and those of old buckets can have capitals. */
function canLeadHost(bucketName: string, { hostname }: URL): boolean {
  return /^[a-z0-9-]+$/.test(bucketName) && !/^(\[.*\]|[\d.]+)$/.test(hostname);
}

function selectedRegion(): string {
  return regionStore.getState().region || 'us-east-1';
}
