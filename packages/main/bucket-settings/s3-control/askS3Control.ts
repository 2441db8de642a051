import { S3ControlClient } from '@aws-sdk/client-s3-control';
import {
  type AwsServices,
  awsClientSettings,
  createCallerAccountResolver,
  endWithRequest,
} from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { holdAwsClient } from '../heldAwsClient.ts';

export interface ControlCall {
  /** What the user wants, for the refusal on a compatible server: "Access points". */
  features: string;
  /** The session's, unless it is named. */
  region?: string;
  /** The session's, unless it is named. */
  accountId?: string;
}

/**
 * Asks AWS about what belongs to a whole account, with a client for one Region and the account's number. Fails on a server of
 * the user's own, whose keys AWS must never get, and once somebody else has signed in.
 */
export async function askS3Control<Answer>(
  services: AwsServices,
  { features, region, accountId }: ControlCall,
  ask: (control: S3ControlClient, AccountId: string) => Promise<Answer>,
): Promise<Answer> {
  const checkSignIn = holdAwsClient(services, features);
  const settings = await awsClientSettings(services);
  const AccountId = accountId || (await createCallerAccountResolver(services)().catch(explainMissingAccount));
  checkSignIn();
  const control = endWithRequest(new S3ControlClient({ ...settings, region: region || settings.region }));
  try {
    return await ask(control, AccountId);
  } finally {
    control.destroy();
  }
}

function explainMissingAccount(error: unknown): never {
  throw Object.assign(new Error(`Account ID not available: ${messageOf(error)}`), { cause: error });
}
