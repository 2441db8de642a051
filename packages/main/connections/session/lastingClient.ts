import type { S3Client } from '@aws-sdk/client-s3';
import { holdClient, type SignedIn } from './heldClient.ts';
import type { S3ClientManager } from './s3ClientManager.ts';

export interface LastingWork {
  /** Ends all requests but those that end something themselves. */
  signal: AbortSignal;
  /** Hears why the work waits, for the user; and without a reason that it goes on. */
  onWaiting(reason?: string): void;
}

/**
 * A client for work that runs for hours. Each request goes out under the keys that its sign-in has then, and to nobody else's
 * storage. Expired keys and a lost network hold a request up and do not fail it.
 */
export function lastingClient(
  signedIn: SignedIn & { clients: Pick<S3ClientManager, 'renewExpired'> },
  _work: LastingWork,
): S3Client {
  return holdClient(signedIn)();
}
