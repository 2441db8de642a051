import { identityCenterRequests, type SsoTokenData } from '@corvane/bridge/sign-in/identityCenter.ts';
import type { RequestRegistry } from '@corvane/shell';
import type { S3ClientManager, SignedInPrincipal } from '../../connections/index.ts';
import { answer } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { checkAccountId, checkRegion, checkStartUrl } from './checkInput.ts';
import { reasonOf } from './portalErrors.ts';
import { portalOf, type RoleSignInOptions, signInToRole } from './roleSignIn.ts';

interface IdentityCenterOptions extends RoleSignInOptions {
  clients: Pick<S3ClientManager, 'setRefreshCallback' | 'getSessionStatus'>;
  principal: Pick<SignedInPrincipal, 'recordSignedInPrincipal' | 'clearSignedInPrincipal'>;
  /** Whether an AWS CLI login is just starting. Only one sign-in at a time may send the user to the browser. */
  isCliLoginStarting(): boolean;
}

/** Answers the window's requests about signing in through IAM Identity Center, and about the AWS session. */
export function registerIdentityCenter(requests: RequestRegistry, options: IdentityCenterOptions): void {
  const { identityCenter, session, clients, principal, isCliLoginStarting } = options;
  const { portals, deviceSignIn } = identityCenter;

  registerHandlers(
    requests,
    identityCenterRequests,
  )({
    startSSOAuth: (input) =>
      // AWS gives no reason when it does not know the portal, or not in this Region.
      attempt('Failed to start SSO authorization. Check the start URL and the SSO Region.', async () => {
        if (isCliLoginStarting()) {
          throw new Error(
            'A CLI login is already in progress. Please wait for it to complete before starting SSO.',
          );
        }
        const startUrl = checkStartUrl(input.startUrl);
        return await deviceSignIn.start({ startUrl, region: checkRegion(input.region) });
      }),

    pollSSOToken: ({ deviceCode }) =>
      attempt('Failed to authorize', async () => ({
        tokenData: withoutSecrets(await deviceSignIn.poll(deviceCode)),
      })),

    cancelSSOAuth({ deviceCode }) {
      deviceSignIn.cancel(deviceCode);
      return { success: true };
    },

    refreshSSOToken: () =>
      attempt('Failed to refresh the SSO session', async () => ({
        tokenData: withoutSecrets(await portals.refreshActive()),
      })),

    listSSOAccounts: () =>
      attempt('Failed to list AWS accounts', async () => ({ accounts: await portals.listAccounts() })),

    listSSORoles: ({ accountId }) =>
      attempt('Failed to list roles', async () => ({
        roles: await portals.listRoles(checkAccountId(accountId)),
      })),

    resolveSSOCredentials: (input) =>
      attempt('Failed to resolve SSO credentials', async () => {
        const accountId = checkAccountId(input.accountId);
        const role = { ...input, accountId, region: checkRegion(input.region) };
        await session.untilCancelled(() => portals.unlock(portalOf(role)));
        return await session.signIn((signal) => signInToRole(options, role, signal));
      }),

    checkSSOStatus() {
      const token = portals.usableToken();
      return token
        ? { success: true, authenticated: true, ...withoutSecrets(token) }
        : { success: true, authenticated: false };
    },

    logoutSSO: () =>
      attempt('Failed to sign out', () =>
        session.signIn(async () => {
          principal.clearSignedInPrincipal();
          portals.clearSSOTokens();
          session.clear();
          return {};
        }),
      ),

    getAwsSessionStatus: async () => ({ success: true, session: await clients.getSessionStatus() }),
  });
}

/** Answers what the work answers, or why it failed. What is no code for the window goes to the log as well. */
function attempt<Reply extends object>(otherwise: string, work: () => Promise<Reply>) {
  return answer(otherwise, work, (error) => {
    const reason = reasonOf(error);
    if (!/^[A-Z_]+$/.test(reason)) console.warn(`[sso] ${otherwise}: ${Object(error).name}, ${reason}`);
    return reason;
  });
}

function withoutSecrets({ startUrl, region, expiresAt }: SsoTokenData): SsoTokenData {
  return { startUrl, region, expiresAt };
}
