import type { S3Client } from '@aws-sdk/client-s3';
import { codedError } from '../../errors/codedError.ts';
import { isSameOwner } from '../identity/owner.ts';
import type { SignedInIdentity } from '../identity/signedInIdentity.ts';
import { endOfRequest } from '../logout/requestCalls.ts';
import type { SessionClients } from './s3ClientManager.ts';

/** What tells who is signed in, and speaks for them. */
export interface SignedIn {
  clients: SessionClients;
  identity: Pick<SignedInIdentity, 'currentOwner'>;
}

/**
 * Hands out the client of who is signed in now, for work with more than one request: ask for it before each. Once somebody
 * else is signed in, or nobody, that fails with `changed`, and so do the calls under way: nothing ends up under other keys,
 * or in a bucket of the same name elsewhere. Renewed keys of the same sign-in are taken up.
 * Only what has no bucket yet needs to name a Region.
 */
export function holdClient(
  { clients, identity }: SignedIn,
  changed = 'Connection changed during the operation. Retry with the current profile.',
): (region?: string) => S3Client {
  const owner = identity.currentOwner();
  if (!owner) throw codedError('NotLoggedIn', 'Not logged in');
  const checkSignIn = () => {
    if (!isSameOwner(owner, identity.currentOwner())) throw codedError('ConnectionChanged', changed);
  };
  const end = endOfRequest();
  if (end) end.checkSignIn = checkSignIn;
  return (region) => {
    // Not the one above: what is uninterrupted goes on.
    endOfRequest()?.signal.throwIfAborted();
    checkSignIn();
    return clients.getClient(region);
  };
}

/** Does as `holdClient`, for requests that answer with "No credentials" while nobody is signed in. */
export function holdCredentials(signedIn: SignedIn): ReturnType<typeof holdClient> {
  if (!signedIn.identity.currentOwner()) throw codedError('NotLoggedIn', 'No credentials');
  return holdClient(signedIn);
}
