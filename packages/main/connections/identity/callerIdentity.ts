import {
  GetCallerIdentityCommand,
  type GetCallerIdentityCommandOutput,
  STSClient,
  type STSClientConfig,
} from '@aws-sdk/client-sts';
import { endWithRequest } from '../logout/requestCalls.ts';
import { type AwsServices, awsClientSettings } from './awsClientSettings.ts';

/** Asks AWS whose keys these are. Never ask with those for a compatible server. */
export async function askCallerIdentity(
  settings: STSClientConfig,
  options?: { abortSignal?: AbortSignal },
): Promise<GetCallerIdentityCommandOutput> {
  const sts = endWithRequest(new STSClient(settings));
  try {
    return await sts.send(new GetCallerIdentityCommand(), options);
  } finally {
    sts.destroy();
  }
}

/** Finds the number of the AWS account that the session acts for. Not for one at a compatible server. */
export function createCallerAccountResolver(services: AwsServices): () => Promise<string> {
  return async () => {
    const { Account } = await askCallerIdentity(await awsClientSettings(services));
    if (!Account) throw new Error('Could not determine the AWS account ID');
    return Account;
  };
}
