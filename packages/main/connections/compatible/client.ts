import { S3Client, type S3ClientConfig } from '@aws-sdk/client-s3';
import type { EndpointConfig } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { installLegacyMd5 } from './checksumMiddleware.ts';
import { COMPATIBLE_CHECKSUM_POLICY } from './checksumPolicy.ts';

type MaybeEndpoint = EndpointConfig | null | undefined;

interface CompatibleS3ClientParams {
  /** The Region to sign for. */
  region: string;
  /** Without one the client speaks to AWS. */
  endpoint?: MaybeEndpoint;
  requestHandler?: S3ClientConfig['requestHandler'];
  credentials: NonNullable<S3ClientConfig['credentials']>;
}

/** What every S3 client of a compatible server is built with; nothing for AWS. */
export function compatibleClientOptions(config: MaybeEndpoint): S3ClientConfig {
  if (!config?.endpoint) return {};
  const { requestChecksumCalculation, responseChecksumValidation } = COMPATIBLE_CHECKSUM_POLICY;
  return {
    endpoint: config.endpoint,
    forcePathStyle: config.forcePathStyle,
    requestChecksumCalculation,
    responseChecksumValidation,
  };
}

/**
 * Lets a client of a compatible server send Content-MD5 where it would add a newer checksum that the caller
 * did not ask for. Changes nothing for AWS, and nothing more when done again on the same client.
 */
export function applyCompatibleChecksumMiddleware(client: S3Client, config: MaybeEndpoint): S3Client {
  if (config?.endpoint && COMPATIBLE_CHECKSUM_POLICY.legacyContentMd5) installLegacyMd5(client);
  return client;
}

/** A client of its own, apart from the session's. */
export function createCompatibleS3Client({
  region,
  endpoint,
  requestHandler,
  credentials,
}: CompatibleS3ClientParams): S3Client {
  const client = new S3Client({
    region,
    ...compatibleClientOptions(endpoint),
    ...(requestHandler && { requestHandler }),
    credentials,
  });
  return applyCompatibleChecksumMiddleware(client, endpoint);
}
