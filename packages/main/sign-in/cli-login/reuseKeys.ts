import type { AwsCredentialIdentity, AwsCredentialIdentityProvider } from '@aws-sdk/types';

const longest = 50 * 60_000;
const beforeExpiry = 10 * 60_000;

/**
 * Renews keys only when those at hand are old or about to expire. They also end with the sign-in that they came
 * from, which `signIn` names.
 */
export function reuseKeys(
  renew: () => Promise<AwsCredentialIdentity>,
  signIn: () => string | undefined,
): AwsCredentialIdentityProvider {
  let kept: { keys: AwsCredentialIdentity; until: number; signIn: string | undefined } | undefined;
  return async () => {
    if (!kept || kept.until <= Date.now() || kept.signIn !== signIn()) {
      const now = Date.now();
      const keys = await renew();
      const expiry = keys.expiration?.getTime() ?? Number.POSITIVE_INFINITY;
      kept = { keys, until: Math.min(now + longest, expiry - beforeExpiry), signIn: signIn() };
    }
    return kept.keys;
  };
}
