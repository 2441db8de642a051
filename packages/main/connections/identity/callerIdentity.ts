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

/** What AWS has told last, by session. A key belongs to one account for good. */
const accounts = new WeakMap<object, { accessKeyId: string; account: string }>();

/**
 * Finds the number of the AWS account that the session acts for. Not for one at a compatible server: whoever has waited since
 * that was looked up gives the settings that were right then.
 */
export async function findCallerAccount(
  services: AwsServices,
  settings?: Awaited<ReturnType<typeof awsClientSettings>>,
): Promise<string> {
  const signing = settings ?? (await awsClientSettings(services));
  const { accessKeyId } = signing.credentials;
  const known = accounts.get(services.session);
  if (known?.accessKeyId === accessKeyId) return known.account;
  const { Account: account } = await askCallerIdentity(signing);
  if (!account) throw new Error('Could not determine the AWS account ID');
  accounts.set(services.session, { accessKeyId, account });
  return account;
}
