import type { S3Client } from '@aws-sdk/client-s3';
import { isExpiredSignIn } from '../../errors/awsErrors.ts';
import { holdClient, type SignedIn } from './heldClient.ts';
import { createLastingClient, type LastingClient, type LastingWork } from './lastingRequests.ts';
import type { S3ClientManager } from './s3ClientManager.ts';

/** Who is signed in, with a way to renew what expires meanwhile. */
export interface LastingSignIn extends SignedIn {
  clients: SignedIn['clients'] &
    Pick<S3ClientManager, 'createS3Client' | 'getCurrentRegion' | 'renewExpired'>;
}

/** A lasting client of who is signed in now. It speaks to nobody else's storage, and fails once another has signed in. */
export function lastingClient(signedIn: LastingSignIn, work: LastingWork): LastingClient {
  const hold = holdClient(signedIn);
  let last: S3Client | undefined;
  /** Settings can be asked for before anything is sent. Only what is sent waits for renewed keys. */
  const findClient = () => {
    try {
      return hold();
    } catch (error) {
      if (!isExpiredSignIn(error)) throw error;
      return signedIn.clients.createS3Client(signedIn.clients.getCurrentRegion()!);
    }
  };
  const source = {
    signInReason: 'Waiting for you to sign in again…',
    get config() {
      last ??= findClient();
      return last.config;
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
