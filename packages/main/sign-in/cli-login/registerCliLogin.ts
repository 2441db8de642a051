/*
 * Connects the window's requests about the AWS CLI login to the parts that carry them out. A login
 * usually runs from starting it, which hands back an address, through status checks while the
 * browser is open, to fetching the credentials, which signs the session in. The state of each
 * login lives in `logins`, under its profile name, and a request without a name means the empty
 * one. Failures of the status check and of the credentials request become replies that tell the
 * window what to do next.
 */
import { type CliSignInRefusal, cliLoginRequests } from '@corvane/bridge/sign-in/cliLogin.ts';
import type { RequestRegistry, Shell } from '@corvane/shell';
import type { AwsCli } from '../../code-runner/index.ts';
import { isOffline } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { answer } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { checkAwsRegion } from './awsRegion.ts';
import { type CliSignInParts, signInWithCliLogin } from './cliSignIn.ts';
import { explainExpiry, SESSION_EXPIRED } from './complaint.ts';
import { CliIdentityChangedError, callerOf } from './identityCheck.ts';

interface CliLoginParts extends CliSignInParts {
  awsCli: AwsCli;
  system: Pick<Shell['system'], 'openExternal'>;
  /** Whether a sign-in to IAM Identity Center waits for the user. */
  isSsoPending(): boolean;
}

/** Answers the window's requests about signing in through the browser with the AWS CLI. */
export function registerCliLogin(requests: RequestRegistry, parts: CliLoginParts): void {
  const { awsCli, logins, session, system, isSsoPending } = parts;
  registerHandlers(
    requests,
    cliLoginRequests,
  )({
    checkCLIVersion: () =>
      answer('Failed to check the AWS CLI', async () => {
        const { version } = await awsCli.resolveAwsCli(true);
        return { version };
      }),

    startCLILogin: ({ region, profileName = '' }) =>
      answer('Failed to start the AWS CLI login', async () => {
        // Checked before `startLogin`, so a refusal leaves the state of the CLI logins as it was.
        if (isSsoPending())
          throw new Error(
            'An SSO authorization is already in progress. Please wait for it to complete before starting CLI login.',
          );
        const url = await logins.startLogin(profileName, region);
        if (!url) return {};
        // The window shows the address too, for when no browser opens.
        system.openExternal(url).catch((error) => {
          console.warn('[AWS CLI] The browser could not be opened:', messageOf(error));
        });
        return { url };
      }),

    async checkCLILoginStatus({ profileName = '' }) {
      const login = logins.browser.get(profileName);
      if (login?.state === 'pending') return { success: true, authenticated: false, pending: true };
      // Keys of an earlier login may still work, but this one has come to nothing.
      if (login?.state === 'given-up') return { success: true, authenticated: false };
      if (login?.state === 'failed') return { success: false, authenticated: false, error: login.error };
      try {
        // Reached when the login is neither pending, given up nor failed, and also when none is
        // known, as after a restart. Then only the keys themselves can tell.
        const region = logins.regionOf(profileName);
        const keys = await logins.exportKeys(profileName, region);
        // The caller's identity is not used here: that STS answers at all shows that the keys
        // work.
        await callerOf(keys, region, logins.clientSettings(profileName));
        return { success: true, authenticated: true };
      } catch (error) {
        // Missing keys just mean that nobody is signed in. Keys that AWS does not know count as
        // "not yet" only if a login is on record; without one they are reported as an error.
        if (isMissing(error) || (login && isNotActiveYet(error)))
          return { success: true, authenticated: false };
        return { success: false, authenticated: false, error: messageOf(error) };
      }
    },

    async getCLICredentials({ region, profileName = '' }) {
      try {
        // Stands inside the `try`, so that a bad Region also becomes a refusal.
        checkAwsRegion(region);
        return await session.signIn((signal) => signInWithCliLogin(parts, profileName, region, signal));
      } catch (error) {
        return refusal(error);
      }
    },

    logoutCLI: () =>
      answer('Failed to sign out', async () => {
        logins.browser.stop();
        await session.signIn(async () => {
          session.clear();
          logins.signOut();
        });
        return {};
      }),
  });
}

const isMissing = (error: unknown) =>
  /unable to locate credentials|no credentials found/i.test(messageOf(error));

/** New keys can take a moment until every server of AWS knows them. */
const isNotActiveYet = (error: unknown) =>
  error instanceof Error && /^(InvalidClientTokenId|UnrecognizedClientException)$/.test(error.name);

function refusal(error: unknown): CliSignInRefusal {
  const message = messageOf(error) || 'Failed to get CLI credentials';
  if (error instanceof CliIdentityChangedError)
    return { success: false, error: message, code: error.code, reauthenticationRequired: true };
  // Comes before the texts are searched, so an offline failure keeps its own message and its mark.
  if (isOffline(error)) return { success: false, error: message, isOffline: true };
  // "The security token included in the request is expired", for example, matches in
  // `explainExpiry` and becomes `SESSION_EXPIRED`, the same advice as for missing keys.
  return { success: false, error: isMissing(error) ? SESSION_EXPIRED : explainExpiry(message) };
}
