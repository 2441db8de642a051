import { isSameEndpoint } from '@corvane/bridge/connections/isSameEndpoint.ts';
import { signInCancelled } from '@corvane/bridge/connections/signIn.ts';
import type { AwsSessionStatus } from '@corvane/bridge/sign-in/identityCenter.ts';
import { authMethodStore } from '../stores/authMethodStore.ts';
import { CLI_MANAGED } from '../stores/connection.ts';
import { credentialsStore, showSignedOut } from '../stores/credentialsStore.ts';
import { regionStore } from '../stores/regionStore.ts';
import { type AuthMethod, ssoMetadataOf } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { showSsoProfileOf } from '../stores/ssoProfilesStore.ts';

/** The end of the last sign-in asked for. */
let lastTurn: Promise<unknown> = Promise.resolve();
/** The sign-ins that have not been answered yet. */
const underWay = new Set<{ isCancelled: boolean }>();

/** Runs a sign-in to another identity once those before it have ended. When it fails, the user stays signed in as before. */
export function signInOrStay<Reply extends { success: boolean }>(
  signIn: () => Promise<Reply>,
): Promise<Reply> {
  const state = { isCancelled: false };
  underWay.add(state);
  const turn = lastTurn
    .then(() => {
      if (state.isCancelled) throw new Error(signInCancelled);
      return signIn();
    })
    .finally(() => underWay.delete(state));
  // By its end, whoever signs in shows the new session.
  lastTurn = turn.then(nextTask, nextTask);
  return turn;
}

/** Ends the sign-ins under way, also when their server never answers. They fail with `signInCancelled`. */
export async function cancelSignIns(): Promise<void> {
  if (underWay.size === 0) return;
  for (const state of underWay) state.isCancelled = true;
  try {
    await api.cancelSignIn();
  } catch (error) {
    console.warn('[connections] Could not cancel a sign-in:', error);
  }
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
