import { S3Client } from '@aws-sdk/client-s3';
import { GetCallerIdentityCommand, STSClient } from '@aws-sdk/client-sts';
import type { SsoPortal, SsoRoleRequest, SsoSession } from '@corvane/bridge/sign-in/identityCenter.ts';
import type {
  RoleCredentials,
  S3ClientManager,
  SessionCredentials,
  SignedInPrincipal,
  SignInSession,
  SsoToken,
} from '../../connections/index.ts';
import { listAllowedBuckets } from '../listAllowedBuckets.ts';
import type { IdentityCenter } from './identityCenter.ts';

export interface RoleSignInOptions {
  identityCenter: IdentityCenter;
  session: SignInSession;
  clients: Pick<S3ClientManager, 'setRefreshCallback'>;
  principal: Pick<SignedInPrincipal, 'recordSignedInPrincipal'>;
}

const HOUR_MS = 3_600_000;

/** Makes a role that a portal offers the session. When AWS refuses it, the session stays as it was. */
export async function signInToRole(
  options: RoleSignInOptions,
  role: SsoRoleRequest,
  signal: AbortSignal,
): Promise<Omit<SsoSession, 'success'>> {
  const { identityCenter, session, clients, principal } = options;
  const { portals } = identityCenter;
  const { accountId, roleName, region } = role;
  const profileName = role.profileName || null;

  const token = await portals.lastingToken(portalOf(role));
  const keys = await portals.getRoleCredentials(token.accessToken, accountId, roleName, token.region);
  const credentials = toSessionCredentials(keys, region);
  const { requestHandler } = identityCenter.clients;
  const sts = new STSClient({ region, credentials, requestHandler });
  const identity = await sts.send(new GetCallerIdentityCommand());
  const buckets = await listAllowedBuckets(new S3Client({ region, credentials, requestHandler }));

  // From here on nothing waits, so that nobody sees the new identity with the old session.
  signal.throwIfAborted();
  principal.recordSignedInPrincipal('sso', identity);
  const expiresAt = expiryOf(keys);
  session.install({ authMode: 'sso', credentials, profileName, expiresAt });
  clients.setRefreshCallback(createRenewal(options, role, token, credentials));
  portals.activate(token);
  session.resumeWork();
  return { session: { credentialType: 'sso', region, profileName }, buckets, expiresAt };
}

/** The portal that a role is asked of; the active one unless the request names it. */
export function portalOf({ startUrl, ssoRegion = '' }: SsoRoleRequest): SsoPortal | undefined {
  return startUrl ? { startUrl, region: ssoRegion } : undefined;
}

/** Fetches new keys for the role again and again. They are dropped when the session has changed meanwhile. */
function createRenewal(
  { identityCenter: { portals }, session }: RoleSignInOptions,
  { accountId, roleName }: SsoRoleRequest,
  { startUrl, region }: SsoToken,
  installed: SessionCredentials,
): () => Promise<void> {
  let current = installed;
  return async () => {
    const { accessToken } = await portals.refreshSSOToken(startUrl, region);
    const keys = await portals.getRoleCredentials(accessToken, accountId, roleName, region);
    const renewed = toSessionCredentials(keys, current.region);
    if (session.renew(current, renewed, expiryOf(keys))) current = renewed;
  };
}

function toSessionCredentials(keys: RoleCredentials, region: string): SessionCredentials {
  const { accessKeyId, secretAccessKey, sessionToken } = keys;
  return { accessKeyId, secretAccessKey, sessionToken, region };
}

function expiryOf({ expiration }: RoleCredentials): number {
  return expiration || Date.now() + HOUR_MS;
}
