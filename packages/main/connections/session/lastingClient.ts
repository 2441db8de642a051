import type { S3Client } from '@aws-sdk/client-s3';
import { holdClient, type SignedIn } from './heldClient.ts';
import { createLastingClient, type LastingClient, type LastingWork } from './lastingRequests.ts';
import type { S3ClientManager } from './s3ClientManager.ts';

/** Who is signed in, with a way to renew what expires meanwhile. */
export interface LastingSignIn extends SignedIn {
  clients: SignedIn['clients'] & Pick<S3ClientManager, 'renewExpired'>;
}

/** A lasting client of who is signed in now. It speaks to nobody else's storage, and fails once another has signed in. */
export function lastingClient(signedIn: LastingSignIn, work: LastingWork): LastingClient {
  const hold = holdClient(signedIn);
  let last: S3Client | undefined;
  const source = {
    signInReason: 'Waiting for you to sign in again…',
    get config() {
      return (last ?? hold()).config;
    },
    getClient() {
      last = hold();
      return last;
    },
    renewExpired: () => signedIn.clients.renewExpired(),
    // The session's clients are everybody's.
    close() {},
  };
  return createLastingClient(source, work);
}
