/*
 * Turns the keys that the AWS CLI holds for a profile into the running session. They are exported,
 * STS is asked whose they are, and unless a browser login has just ended the answer is compared
 * with the recorded identity. Buckets are listed before the new identity is recorded, so a failure
 * up to that point leaves the session as it was.
 */
import { S3Client } from '@aws-sdk/client-s3';
import type { CliSignIn } from '@corvane/bridge/sign-in/cliLogin.ts';
import {
  CLI_MANAGED_ACCESS_KEY_PREFIX,
  CLI_MANAGED_SECRET_PLACEHOLDER,
  hashCliPrincipal,
  type SignInSession,
} from '../../connections/index.ts';
import { listAllowedBuckets } from '../listAllowedBuckets.ts';
import type { AwsCliLogins } from './awsCliLogins.ts';
import { CliIdentityChangedError, callerOf, compareIdentities } from './identityCheck.ts';

export interface CliSignInParts {
  logins: AwsCliLogins;
  session: SignInSession;
}

/**
 * Makes a profile's login the session. After a browser login it may belong to anybody; later only to the same
 * identity.
 */
export async function signInWithCliLogin(
  { logins, session }: CliSignInParts,
  profileName: string,
  region: string,
  signal: AbortSignal,
): Promise<CliSignIn> {
  const { identities, browser } = logins;
  // True until a sign-in succeeds, because `browser.forget` below drops the ended run; the next
  // call compares with the identity recorded here.
  const isNew = browser.get(profileName)?.state === 'signed-in';
  if (!isNew) identities.refuseChanged(profileName);
  const known = isNew ? undefined : identities.get(profileName);

  const keys = await logins.exportKeys(profileName, region);
  const settings = logins.clientSettings(profileName);
  const { account = 'unknown', arn = '', userId = '' } = await callerOf(keys, region, settings);
  const check = known && compareIdentities(known, { account, arn });
  if (check?.changed) {
    identities.requireLogin(profileName, check.reason);
    throw new CliIdentityChangedError(check.reason);
  }
  const s3 = new S3Client({ region, credentials: keys, ...settings });
  const buckets = await listAllowedBuckets(s3).finally(() => s3.destroy());

  // From here on nothing waits, so that nobody sees the new identity with the old session.
  signal.throwIfAborted();
  const { accessKeyId, expiration } = keys;
  if (known) identities.recordKey(profileName, accessKeyId);
  else {
    const capturedAt = new Date().toISOString();
    identities.record(profileName, { account, arn, arnHash: hashCliPrincipal(arn), capturedAt, accessKeyId });
  }
  // Comes after the steps that can fail: until then the run stays `signed-in`, so another attempt
  // may still bring a new identity.
  browser.forget(profileName);
  logins.setActiveCliProfile(profileName);
  // An empty name is shown as, say, `CLI-123456789012`, or as `CLI Login` if STS named no account;
  // the identity stays filed under the empty name.
  const name = profileName || (account === 'unknown' ? 'CLI Login' : `CLI-${account}`);
  session.install({
    authMode: 'cli',
    credentials: {
      accessKeyId: `${CLI_MANAGED_ACCESS_KEY_PREFIX}${account}`,
      secretAccessKey: CLI_MANAGED_SECRET_PLACEHOLDER,
      region,
    },
    profileName: name,
    expiresAt: expiration?.getTime(),
  });
  session.resumeWork();
  return {
    success: true,
    session: { credentialType: 'cli', region, profileName: name },
    buckets,
    ...(expiration && { expiresAt: expiration.getTime() }),
    accountId: account,
    userId,
    arn,
  };
}
