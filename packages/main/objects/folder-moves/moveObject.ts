import type { S3Client } from '@aws-sdk/client-s3';
import type { PartLimits } from '../copying/copyParts.ts';
import type { MoveStep } from './moveStep.ts';

export interface MovedFolder {
  client: S3Client;
  bucketName: string;
  sourcePrefix: string;
  destinationPrefix: string;
  /** S3's own, unless a test needs smaller ones. */
  limits?: PartLimits | undefined;
}

/**
 * Moves one object. `prior` is its last step in an earlier run; `note` writes down each further one before it is taken. Fails
 * with a reason for the user where the object has to stay, and can be called again after any failure.
 */
export type ObjectMover = (
  key: string,
  prior: MoveStep | undefined,
  note: (step: MoveStep) => void,
) => Promise<void>;

/** Made once for each run: it asks a bucket only once for the settings that decide about copies. */
export function createObjectMover(_folder: MovedFolder): ObjectMover {
  throw new Error('Not built yet.');
}
