import { isSameEndpoint } from '@corvane/bridge/connections/isSameEndpoint.ts';
import type { AwsSessionStatus } from '@corvane/bridge/sign-in/identityCenter.ts';
import { authMethodStore } from '../stores/authMethodStore.ts';
import { CLI_MANAGED } from '../stores/connection.ts';
import { credentialsStore, showSignedOut } from '../stores/credentialsStore.ts';
import { regionStore } from '../stores/regionStore.ts';
import { type AuthMethod, signInNameOf, ssoMetadataOf } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { showSsoProfileOf } from '../stores/ssoProfilesStore.ts';

/** The end of the last sign-in: one that fails must be over before another begins. */
let lastTurn: Promise<unknown> = Promise.resolve();

/**
 * Runs a sign-in to another identity. One with access keys can cost the session before it fails: then the user is
 * signed in again as before, or the window shows that nobody is.
 */
export function signInOrStay<Reply extends { success: boolean }>(
  signIn: () => Promise<Reply>,
): Promise<Reply> {
  const turn = lastTurn.then(async () => {
    const wasSignedIn = await isSignedIn();
    let reply: Reply | undefined;
    try {
      reply = await signIn();
      return reply;
    } finally {
      if (!reply?.success) {
        if (wasSignedIn && !(await isSignedIn())) await signInAgain();
        await showSession();
      }
    }
  });
  // By its end, whoever signs in shows the new session.
  lastTurn = turn.then(nextTask, nextTask);
  return turn;
}

const nextTask = () => new Promise((resolve) => setTimeout(resolve));

/** Settles once no sign-in runs: meanwhile the main process may act for somebody else than the window shows. */
export async function untilSessionSettles(): Promise<void> {
  let turn: unknown;
  while (turn !== lastTurn) {
    turn = lastTurn;
    await turn;
  }
}

/** What the window shows does not tell: it may be a stored connection that nobody has signed in with yet. */
async function isSignedIn(): Promise<boolean> {
  try {
    const { session } = await api.getAwsSessionStatus();
    // None while it changes.
    return session === null || session.authMethod !== null;
  } catch {
    return false;
  }
}

/** Signs in to what the window shows. */
async function signInAgain(): Promise<void> {
  const { region, profileName, ssoMetadata } = credentialsStore.getState();
  const method = shownMethod();
  const account = savedAccountsStore.getState().getActiveAccount();
  const cliProfileName = account?.cliProfileName;
  try {
    // Only keys that have worked are stored, so these are still those of the session before.
    if (method === 'accessKey') await api.secureStoreActivateCredentials();
    if (method === 'cli' && cliProfileName)
      await api.getCLICredentials({ region, profileName: cliProfileName });
    if (method === 'sso' && ssoMetadata) {
      const { identityCenterRegion: ssoRegion, expiresAt: _, ...role } = ssoMetadata;
      await api.resolveSSOCredentials({
        ...role,
        ssoRegion,
        region,
        profileName: account ? signInNameOf(account) : profileName,
      });
    }
  } catch (error) {
    console.warn('[connections] Could not sign in again as before:', error);
  }
}

/** Signs out, and forgets the keys that the next start would sign in with. Fails while the session cannot end. */
export async function signOut(): Promise<void> {
  const { signedOut, error } = await api.logoutSession();
  if (!signedOut) throw new Error(error);
  await showActualSession();
}

/** Makes the window show who is signed in really, as the main process knows it, once no sign-in runs. It never fails. */
export function showActualSession(): Promise<void> {
  const turn = lastTurn.then(showSession);
  lastTurn = turn;
  return turn;
}

async function showSession(): Promise<void> {
  try {
    const { session } = await api.getAwsSessionStatus();
    // None while it changes: whoever changes it shows the new one.
    if (session) await show(session);
  } catch (error) {
    console.warn('[connections] Could not find out who is signed in:', error);
  }
}

async function show({
  authMethod,
  profileName,
  region,
  endpoint,
  expiresAt,
}: AwsSessionStatus): Promise<void> {
  if (!authMethod) {
    const lastMethod = authMethodStore.getState().currentMethod;
    // The keys that are stored then belong to somebody whom the user had left: no start may sign in with them.
    if (lastMethod === 'sso' || lastMethod === 'cli') credentialsStore.getState().resetCredentials();
    else if (shownMethod()) showSignedOut();
    regionStore.getState().resetRegion();
    authMethodStore.getState().clearAuth();
    savedAccountsStore.getState().setActiveAccount(null);
    return;
  }
  const { accounts, getActiveAccount, setActiveAccount } = savedAccountsStore.getState();
  const active = getActiveAccount();
  const account = [...(active ? [active] : []), ...accounts].find(
    (one) =>
      one.authMethod === authMethod &&
      isSameEndpoint(one.endpointUrl, endpoint?.endpoint) &&
      [one.profileName, one.label].includes(profileName ?? ''),
  );

  const connection = credentialsStore.getState();
  const isShown =
    shownMethod() === authMethod && [profileName ?? '', account?.label].includes(connection.profileName);
  if (!isShown) {
    const reply = await api.refreshBuckets();
    connection.setManagedSession({
      credentialType: authMethod === 'sso' ? 'sso' : 'accessKey',
      accessKeyId: authMethod === 'cli' ? CLI_MANAGED : account?.accessKeyId,
      region: region ?? '',
      endpointUrl: endpoint?.endpoint,
      forcePathStyle: endpoint?.forcePathStyle,
      ssoMetadata: authMethod === 'sso' && account ? ssoMetadataOf(account, expiresAt) : undefined,
    });
    connection.setProfileName(profileName ?? '');
    connection.setBuckets(reply.success ? reply.buckets : []);
  }
  const { region: selected, setRegion } = regionStore.getState();
  if (!selected && region) setRegion(region);
  authMethodStore.getState().setAuthMethod(authMethod);
  if (account) showSsoProfileOf(account);
  if (account !== active) setActiveAccount(account?.id ?? null);
}

/** How the user is signed in as far as the window shows it; null when it shows nobody. */
function shownMethod(): AuthMethod | null {
  const { accessKeyId, credentialType } = credentialsStore.getState();
  if (!accessKeyId) return null;
  return accessKeyId.startsWith(CLI_MANAGED) ? 'cli' : credentialType;
}
