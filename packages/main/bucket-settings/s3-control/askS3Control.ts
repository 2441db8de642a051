import type { S3Control } from '@aws-sdk/client-s3-control';
import {
  type AwsServices,
  awsClientSettings,
  endWithRequest,
  findCallerAccount,
  isAwsRegionName,
  type S3ClientManager,
} from '../../connections/index.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { holdAwsClient } from '../heldAwsClient.ts';
import { locateBucket } from '../locateBucket.ts';

export interface ControlServices extends AwsServices {
  clients: AwsServices['clients'] & Pick<S3ClientManager, 'locateBucket'>;
}

interface ControlCall {
  /** What the user wants, for the refusal on a compatible server: "Access points". */
  features: string;
  /** The session's, unless it is named. */
  region?: string | undefined;
  /** What belongs to a bucket is in its Region, whichever is named. */
  bucketName?: string | undefined;
  /** The session's, unless it is named. */
  accountId?: string | undefined;
}

/**
 * Asks AWS about what belongs to a whole account, with a client for one Region and the account's number. Fails on a server of
 * the user's own, whose keys AWS must never get, and once somebody else has signed in.
 */
export async function askS3Control<Answer>(
  services: ControlServices,
  { features, region, bucketName, accountId }: ControlCall,
  ask: (control: S3Control, AccountId: string) => Promise<Answer>,
): Promise<Answer> {
  const checkSignIn = holdAwsClient(services, features);
  // At once: whoever signs in next may do so at a compatible server.
  const settings = await awsClientSettings(services);
  const named = region || settings.region;
  if (!isAwsRegionName(named)) throw new Error('A valid AWS Region is required');
  checkSignIn();
  const place = bucketName ? await locateBucket(services.clients, bucketName) : named;
  const AccountId = accountId || (await findCallerAccount(services, settings).catch(explainMissingAccount));
  // This client takes long to load, and is of no use to the start of the program.
  const { S3Control } = await import('@aws-sdk/client-s3-control');
  checkSignIn();
  const control = endWithRequest(new S3Control({ ...settings, region: place }));
  try {
    return await ask(control, AccountId);
  } finally {
    control.destroy();
  }
}

function explainMissingAccount(error: unknown): never {
  throw codedError(extractAwsErrorCode(error), `Account ID not available: ${messageOf(error)}`);
}
