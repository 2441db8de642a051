/*
 * Connects the window's sign-in requests to the code that does the work, and answers expected
 * problems with `success: false` instead of an exception. Both saved-credential requests pass
 * through `signInWithSaved`, which unlocks the store before its callback reads anything, and then
 * sign in through the same `signIn` object that handles newly entered keys. Listing the buckets
 * again needs a session that is already there, and reads its client from the shared `session`
 * object.
 */
import type { SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import { savedCredentialRequests } from '@corvane/bridge/connections/savedCredentials.ts';
import {
  type BucketNames,
  keySignInRequests,
  type SignInResult,
} from '@corvane/bridge/connections/signIn.ts';
import type { Failure } from '@corvane/bridge/failure.ts';
import type { RequestRegistry } from '@corvane/shell';
import { messageOf } from '../../errors/messageOf.ts';
import { answer } from '../../requests/answer.ts';
import { registerHandler } from '../../requests/bridge.ts';
import type { Session } from '../session/session.ts';
import type { SavedConnections } from '../storage/savedConnections.ts';
import type { KeySignIn, LoginWithCredentials } from './keySignIn.ts';
import { listUnlessOffline } from './listBuckets.ts';
import type { SessionKeeper } from './sessionKeeper.ts';

interface KeySignInDependencies {
  session: Readonly<Session>;
  saved: Pick<SavedConnections, 'unlock' | 'getStoredCredentials' | 'getStoredAccount'>;
  signIn: KeySignIn;
  keeper: Pick<SessionKeeper, 'cancelSignIns' | 'untilCancelled'>;
}

/** Answers the window's requests to sign in with access keys, new or saved ones, and to list the buckets again. */
export function registerKeySignIn(requests: RequestRegistry, deps: KeySignInDependencies): void {
  const { session, signIn, saved, keeper } = deps;
  registerHandler(requests, keySignInRequests.loginWithCredentials)(signIn.loginWithCredentials);
  // The session object is passed on, not its client: `refreshBuckets` takes `s3` out at each
  // request, so it sees a sign-in or logout that came after registration.
  registerHandler(requests, keySignInRequests.refreshBuckets)(() => refreshBuckets(session));
  registerHandler(
    requests,
    keySignInRequests.cancelSignIn,
  )(() => {
    // Also ends a wait for the keyring in `signInWithSaved`, and succeeds when nothing is under
    // way.
    keeper.cancelSignIns();
    return { success: true };
  });
  registerHandler(
    requests,
    savedCredentialRequests.secureStoreActivateCredentials,
  )(() =>
    signInWithSaved(deps, async () => {
      // Read inside the callback, as this must not happen before `unlock` has finished.
      const stored = saved.getStoredCredentials();
      if (!stored) return refusal('Stored credentials are unavailable. Please authenticate again.');
      return await signIn.loginWithProvenKeys({ ...stored, regionType: stored.region });
    }),
  );
  registerHandler(
    requests,
    savedCredentialRequests.secureStoreActivateAccount,
  )((id) =>
    signInWithSaved(deps, () => signInToAccount(saved.getStoredAccount(id), signIn.loginWithCredentials)),
  );
}

/** Signs in once the keyring is open. A file that cannot be read is a refusal like any other. */
async function signInWithSaved<Result>(
  { saved, keeper }: KeySignInDependencies,
  signIn: () => Promise<Result>,
): Promise<Result | Failure> {
  try {
    // Waits outside the queue and the time limit of `SessionKeeper.signIn`, so a slow unlock holds
    // up no other sign-in. A cancellation rejects here and skips `signIn`.
    await keeper.untilCancelled(() => saved.unlock());
    // Without `await`, a rejected sign-in would slip past the `catch` below.
    return await signIn();
  } catch (error) {
    return refusal(messageOf(error));
  }
}

async function signInToAccount(
  account: SavedAccount | null,
  loginWithCredentials: LoginWithCredentials,
): Promise<SignInResult> {
  if (!account) return refusal('Saved account not found.');
  const { accessKeyId, secretAccessKey } = account;
  if (account.authMethod !== 'accessKey') {
    return refusal('This saved account must be reauthenticated with its original sign-in method.');
  }
  // Empty strings count as missing too.
  if (!accessKeyId || !secretAccessKey) {
    return {
      ...refusal('Saved account credentials are unavailable. Please authenticate again.'),
      reauthenticationRequired: true,
    };
  }
  // The spread comes first so that the fields after it win. An empty region becomes `us-east-1`,
  // and an empty profile name the label.
  return await loginWithCredentials({
    ...account,
    accessKeyId,
    secretAccessKey,
    regionType: account.region || 'us-east-1',
    profileName: account.profileName || account.label,
  });
}

async function refreshBuckets({ s3 }: Readonly<Session>): Promise<BucketNames> {
  if (!s3) return refusal('No active AWS session.');
  return await answer('Unable to refresh buckets.', async () => ({ buckets: await listUnlessOffline(s3) }));
}

function refusal(error: string): Failure {
  return { success: false, error };
}
