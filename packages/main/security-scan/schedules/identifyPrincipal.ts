import {
  type AwsServices,
  askCallerIdentity,
  awsClientSettings,
  withoutSessionName,
} from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';

/** In milliseconds. */
const longestAnswer = 15_000;

/** Asks AWS whom it takes the signed-in user for. The keys for a server of the user's own never get there. */
export async function identifyPrincipal(
  services: AwsServices,
  region: string,
): Promise<{ identity: string; scope: string }> {
  const owner = services.identity.currentOwner();
  if (owner?.endpoint !== 'aws') {
    const code = owner ? 'UNSUPPORTED_ENDPOINT' : 'NotLoggedIn';
    throw codedError(code, 'Sign in to AWS before scheduling a scan.');
  }
  const scope = owner.identity;
  const settings = await awsClientSettings(services);
  const abortSignal = AbortSignal.timeout(longestAnswer);
  const { Account, Arn } = await askCallerIdentity({ ...settings, region }, { abortSignal });
  if (!Account || !Arn || services.identity.currentOwner()?.identity !== scope)
    throw codedError(
      'ConnectionChanged',
      'AWS profile changed during verification. Retry with the intended profile.',
    );
  return { identity: `${Account}:${withoutSessionName(Arn)}`, scope };
}
