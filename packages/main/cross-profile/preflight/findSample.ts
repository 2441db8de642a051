import type { S3Client } from '@aws-sdk/client-s3';
import { isMissing } from '../../errors/awsErrors.ts';
import { headObject } from '../../s3/findObject.ts';
import { listVersionsInRow } from '../../s3/listing/listByMarkers.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import type { RequiredTransfer } from '../request/requiredTransfer.ts';

/** An object, or one of its versions, by which the ways to the source are tried. */
export interface Sample {
  key: string;
  versionId?: string | undefined;
}

/** One that is gone or forbidden must not hold up all others, so a few are looked at. */
const FEW = 8;

/** Finds an object of a transfer that can be read. Fails when those that are there are refused. */
export async function findSample(
  client: S3Client,
  { source: { bucket, prefix = '' }, keys, options }: RequiredTransfer,
): Promise<{ sample?: Sample | undefined; isEmpty: boolean }> {
  const hasHistory = options.versionMode === 'all';
  const list = hasHistory ? listVersions : listObjects;
  const few = keys?.slice(0, FEW) ?? [];
  let listed: Listed = { samples: few.map((key) => ({ key })), isEmpty: false };
  if (!keys) listed = await list(client, bucket, prefix);
  else if (hasHistory) listed.samples = await lastVersions(client, bucket, few);
  return {
    sample: await firstReadable(client, bucket, listed.samples.slice(0, FEW)),
    isEmpty: listed.isEmpty,
  };
}

interface Listed {
  samples: Sample[];
  isEmpty: boolean;
}

async function listObjects(client: S3Client, bucket: string, prefix: string): Promise<Listed> {
  const { Contents = [] } = await listPage(client, { Bucket: bucket, Prefix: prefix, MaxKeys: 100 });
  return { samples: Contents.map(({ Key }) => ({ key: Key! })), isEmpty: Contents.length === 0 };
}

async function listVersions(client: S3Client, bucket: string, prefix: string): Promise<Listed> {
  const page = await listVersionsInRow(client, { Bucket: bucket, Prefix: prefix, MaxKeys: 100 });
  const { Versions = [], DeleteMarkers = [] } = page;
  return {
    samples: Versions.map(({ Key, VersionId }) => ({ key: Key!, versionId: VersionId })),
    isEmpty: Versions.length + DeleteMarkers.length === 0,
  };
}

/** Of those that have one: a deleted object has its versions, too. */
async function lastVersions(client: S3Client, bucket: string, keys: string[]): Promise<Sample[]> {
  const histories = await Promise.all(keys.map((key) => listVersions(client, bucket, key)));
  return histories.flatMap(({ samples }, at) => samples.find(({ key }) => key === keys[at]) ?? []);
}

async function firstReadable(
  client: S3Client,
  bucket: string,
  samples: Sample[],
): Promise<Sample | undefined> {
  const refusals: unknown[] = [];
  const looks = samples.map(async (sample) => {
    try {
      await headObject(client, bucket, sample.key, sample.versionId);
      return sample;
    } catch (error) {
      if (!isMissing(error)) refusals.push(error);
      return undefined;
    }
  });
  const readable = (await Promise.all(looks)).find(Boolean);
  if (!readable && refusals.length > 0) throw refusals[0];
  return readable;
}
