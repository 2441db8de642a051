import { partition } from '@aws-sdk/core/client';
import type { DirectoryBucketEndpoints } from '@corvane/bridge/bucket-settings/directoryBuckets.ts';
import { trimmed } from '../../requests/inputs.ts';

const namePattern = /^[a-z0-9][a-z0-9.-]{1,61}[a-z0-9]$/;
const DIRECTORY_BUCKET_SUFFIX = /--[a-z0-9-]+--x-s3$/;
const zonePattern = /^[a-z0-9-]{3,32}$/;
const regionPattern = /^[a-z]{2}(-gov)?-[a-z]+-\d$/;

/** The Availability Zone that a directory bucket's name ends with; empty when it names none. */
export function zoneOf(name: string): string {
  return /--([a-z0-9]+(?:-[a-z0-9]+)*)--x-s3$/.exec(name)?.[1] ?? '';
}

/** Fails with a sentence for the user unless these can be a directory bucket and its Region. */
export function getDirectoryBucketEndpoints(
  name: string | undefined,
  region: string | undefined,
): DirectoryBucketEndpoints {
  const [bucket, place] = [trimmed(name), trimmed(region)];
  const zoneId = zoneOf(bucket);
  if (!zoneId || !regionPattern.test(place))
    throw new Error('A valid directory bucket name and AWS Region are required');
  const { dnsSuffix } = partition(place);
  return {
    zoneId,
    regionalEndpoint: `https://s3express-control.${place}.${dnsSuffix}`,
    zonalEndpoint: `https://${bucket}.s3express-${zoneId}.${place}.${dnsSuffix}`,
    addressingStyle: 'virtual-hosted',
    sessionAuth: 'sdk-managed',
  };
}

interface Place {
  name: string;
  zoneId: string;
  region: string;
}

/** What the window has sent, without the blanks around it. Fails with a sentence for the user unless all fits together. */
export function validateDirectoryBucketInput(input: Partial<Place>): Place {
  const { name, zoneId, region } = {
    name: trimmed(input.name),
    zoneId: trimmed(input.zoneId),
    region: trimmed(input.region),
  };
  if (!namePattern.test(name) || !DIRECTORY_BUCKET_SUFFIX.test(name))
    throw new Error('Directory bucket name must be 3–63 lowercase characters and end with --<zone-id>--x-s3');
  if (!zonePattern.test(zoneId) || !name.endsWith(`--${zoneId}--x-s3`))
    throw new Error('Zone ID must match the zone suffix in the directory bucket name');
  if (!regionPattern.test(region)) throw new Error('A valid AWS Region is required');
  return { name, zoneId, region };
}
