import { HeadBucketCommand } from '@aws-sdk/client-s3';
import type { RunScope } from './step.ts';

/**
 * For requests that wait for the network by themselves: the run's client tells the user, and returns when the server is there
 * again. Those that wait together ask once.
 */
export function createServerWait(
  { client, profile }: Pick<RunScope, 'client' | 'profile'>,
  abortSignal: AbortSignal,
): () => Promise<void> {
  let waiting: Promise<unknown> | undefined;
  return async () => {
    const look = new HeadBucketCommand({ Bucket: profile.bucketName });
    waiting ??= client.send(look, { abortSignal }).finally(() => {
      waiting = undefined;
    });
    await waiting;
  };
}
