import { HeadBucketCommand } from '@aws-sdk/client-s3';
import type { RunScope } from './step.ts';

/**
 * Uploads wait for the network and for renewed keys by themselves, but tell nobody. The function that this answers waits for
 * them too, through the run's client, which tells the user. Calls that come meanwhile share one request.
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
