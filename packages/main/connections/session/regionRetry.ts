import type {
  S3Client,
  S3ClientResolvedConfig,
  ServiceInputTypes,
  ServiceOutputTypes,
} from '@aws-sdk/client-s3';
import type { Command, HttpHandlerOptions } from '@smithy/types';
import { isRedirect } from '../../awsErrors.ts';
import { isAwsRegionName } from './awsRegionName.ts';
import { getBucketRegionFromError } from './bucketRegion.ts';

type ClientForRegion = (region: string) => S3Client;

/** Sends requests as an S3 client does. */
export interface S3Sender {
  send<Input extends ServiceInputTypes, Output extends ServiceOutputTypes>(
    command: Command<ServiceInputTypes, Input, ServiceOutputTypes, Output, S3ClientResolvedConfig>,
    options?: HttpHandlerOptions,
  ): Promise<Output>;
}

/**
 * Runs a single request, and once more in the bucket's own Region when S3 names another one. Neither the client
 * nor the session changes.
 */
export async function withS3RegionRetry<Result>(
  client: S3Client,
  createClientForRegion: ClientForRegion,
  operation: (client: S3Client) => Promise<Result>,
): Promise<Result> {
  try {
    return await operation(client);
  } catch (error) {
    const region = client.config.isCustomEndpoint ? undefined : redirectedTo(error);
    if (!region || region === (await client.config.region()).toLowerCase()) throw error;
    return await operation(createClientForRegion(region));
  }
}

function redirectedTo(error: unknown): string | undefined {
  if (!isRedirect(error)) return undefined;
  const region = getBucketRegionFromError(error)?.toLowerCase();
  return isAwsRegionName(region) ? region : undefined;
}

/**
 * Sends the requests of one task. Once S3 has named the bucket's Region, all later ones go there at once.
 * `assertConnectionCurrent` throws when the session is no longer the one that the task began with.
 */
export function createS3RegionRetrySender(
  initialClient: S3Client,
  createClientForRegion: ClientForRegion,
  assertConnectionCurrent: () => void,
): S3Sender {
  let current = initialClient;
  const clientForRegion = (region: string) => {
    assertConnectionCurrent();
    current = createClientForRegion(region);
    return current;
  };
  return {
    send: async (command, options) => {
      assertConnectionCurrent();
      return await withS3RegionRetry(current, clientForRegion, (client) => client.send(command, options));
    },
  };
}
