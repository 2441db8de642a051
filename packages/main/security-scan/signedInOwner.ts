import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { SignedIn } from '../connections/index.ts';
import { codedError } from '../errors/codedError.ts';

/** Who is signed in, and to which server. Fails when nobody is. */
export function signedInOwner(identity: SignedIn['identity']): Owner {
  const owner = identity.currentOwner();
  if (!owner) throw codedError('NotLoggedIn', 'Not logged in');
  return owner;
}
