import { GetCallerIdentityCommand, STSClient, type STSClientConfig } from '@aws-sdk/client-sts';
import type { AwsCredentialIdentity } from '@aws-sdk/types';
import { type CliSessionIdentity, hashCliPrincipal } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';

/** Whom keys belong to; STS always names both. */
export interface Caller {
  account?: string | undefined;
  arn?: string | undefined;
}

/** The connection settings for AWS clients. */
export type ClientSettings = Pick<STSClientConfig, 'requestHandler'>;

type IdentityCheck = { changed: false; actual: Caller } | { changed: true; reason: string; actual: Caller };

/** The login now belongs to somebody else than who signed in. */
export class CliIdentityChangedError extends Error {
  readonly code = 'CliIdentityChanged';
  override readonly name = 'CliIdentityChanged';
}

export async function callerOf(
  keys: AwsCredentialIdentity,
  region: string,
  settings: ClientSettings,
): Promise<Caller & { userId?: string | undefined }> {
  const sts = new STSClient({ region, credentials: keys, ...settings });
  const abortSignal = AbortSignal.timeout(30_000);
  try {
    const { Account, Arn, UserId } = await sts.send(new GetCallerIdentityCommand(), { abortSignal });
    return { account: Account, arn: Arn, userId: UserId };
  } catch (error) {
    if (!abortSignal.aborted) throw error;
    throw new Error('AWS STS did not answer in time. Check the network access, then retry.');
  } finally {
    sts.destroy();
  }
}

/**
 * Asks STS whether renewed keys still belong to who signed in. When it cannot tell, the keys must not be used, but
 * nobody needs to sign in again either.
 */
export async function verifyRenewedCliIdentity(
  baseline: Pick<CliSessionIdentity, 'account' | 'arnHash' | 'arn'>,
  keys: AwsCredentialIdentity,
  region: string,
  settings: ClientSettings,
): Promise<IdentityCheck> {
  const { account, arn } = await callerOf(keys, region, settings).catch((cause) => {
    const message = `Couldn't verify the renewed AWS CLI credentials with STS: ${messageOf(cause)}`;
    throw new Error(message, { cause });
  });
  return compareIdentities(baseline, { account, arn });
}

export function compareIdentities(
  baseline: Pick<CliSessionIdentity, 'account' | 'arnHash' | 'arn'>,
  actual: Caller,
): IdentityCheck {
  const { account = 'unknown', arn = 'unknown' } = actual;
  if (account === baseline.account && hashCliPrincipal(arn) === baseline.arnHash)
    return { changed: false, actual };
  const signedIn = `${baseline.arn ?? 'the identity recorded at sign-in'} in account ${baseline.account}`;
  return {
    changed: true,
    reason: `The AWS CLI session now belongs to a different identity (${arn} in account ${account} instead of ${signedIn}). Sign in again to continue.`,
    actual,
  };
}
