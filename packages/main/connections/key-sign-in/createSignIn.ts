import { SignedInPrincipal } from '../identity/principal.ts';
import { SignedInIdentity, type SignedInIdentityOptions } from '../identity/signedInIdentity.ts';
import type { SavedConnections } from '../storage/savedConnections.ts';
import { createKeySignIn, type KeySignIn, type KeySignInOptions } from './keySignIn.ts';
import { SessionKeeper, type SessionKeeperOptions } from './sessionKeeper.ts';

/** What the program has already when it makes the sign-in. */
type SignInParts = Omit<
  SignedInIdentityOptions & SessionKeeperOptions & KeySignInOptions,
  'identity' | 'keeper' | 'principal' | 'saved'
> & { saved: Pick<SavedConnections, 'saveStoredCredentials' | 'clearStoredCredentials'> };

/** What signs in, and what knows who is signed in. */
export interface SignIn extends KeySignIn {
  /** Every kind of sign-in changes the session through it. */
  keeper: SessionKeeper;
  /** Where a sign-in that has asked STS records whom it found, before it installs the session. */
  principal: SignedInPrincipal;
  identity: SignedInIdentity;
  /** Signs out, and forgets the keys that the next start would sign in with. */
  endSession(): void;
}

export function createSignIn(parts: SignInParts): SignIn {
  const principal = new SignedInPrincipal();
  const identity = new SignedInIdentity({ ...parts, principal });
  const keeper = new SessionKeeper({ ...parts, identity });
  return {
    keeper,
    ...createKeySignIn({ ...parts, keeper }),
    principal,
    identity,
    endSession() {
      try {
        keeper.clear();
      } finally {
        // Whatever fails, no keys stay on the disk.
        parts.saved.clearStoredCredentials();
      }
    },
  };
}
