import { holdClient, type SignedIn } from '../connections/index.ts';
import { codedError } from '../errors/codedError.ts';

/**
 * Hands out the client as `holdClient` does, for what only AWS has: compatible servers overlook what such a request asks for,
 * and would replace or delete the object itself.
 */
export function holdAwsClient(services: SignedIn, features: string): ReturnType<typeof holdClient> {
  const client = holdClient(services);
  if (client().config.isCustomEndpoint) {
    const reason = `${features} are an AWS S3 feature and are not available on S3-compatible endpoints.`;
    throw codedError('UNSUPPORTED_ENDPOINT', reason);
  }
  return client;
}
