import type { S3Client } from '@aws-sdk/client-s3';
import type { BucketStage, NewBucketOptions } from '@corvane/bridge/objects/createBucket.ts';

/** A bucket that was just made, and how it is to be. */
export interface NewBucket {
  /** To be asked for before each request. */
  client: () => S3Client;
  bucketName: string;
  region: string;
  /** Whether the bucket is on a compatible server. AWS does all that it is asked for, or says so. */
  isCompatible: boolean;
  options: NewBucketOptions;
}

/** Sets something up and looks whether S3 has taken it over. Fails if not. */
export type StageWork = (bucket: NewBucket) => Promise<Exclude<BucketStage['status'], 'failed'>>;

/** What was set is not what S3 answers with, which may only be late. */
export class NotTakenOver extends Error {}

/** Fails unless S3 answers with what was set. */
export function requireTakenOver(isSo: boolean, otherwise: string): void {
  if (!isSo) throw new NotTakenOver(otherwise);
}
