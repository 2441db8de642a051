import type { S3Client } from '@aws-sdk/client-s3';
import { checkAwsRegionName, type GetServiceClient, holdCredentials } from '../connections/index.ts';
import { requireInput } from '../requests/inputs.ts';
import type { LambdaServices, ServiceClients } from './serviceClients.ts';

type Held<Get> = Get extends GetServiceClient<infer Client> ? (region?: string) => Promise<Client> : never;

/** Clients for a request with several calls. They fail once somebody else has signed in. */
export type HeldAws = { [Name in keyof ServiceClients]: Held<ServiceClients[Name]> } & {
  /** It asks each bucket in the bucket's own Region. */
  s3: () => S3Client;
};

/** Hands out the clients of who is signed in now, in this Region unless a call names another one. */
export function holdAws(services: LambdaServices, region: unknown): HeldAws {
  const s3 = holdCredentials(services);
  requireInput(
    !s3().config.isCustomEndpoint,
    'Lambda is unavailable while an S3-compatible endpoint is active.',
    'UNSUPPORTED_ENDPOINT',
  );
  checkAwsRegionName(region as string);
  const hold = (getClient: GetServiceClient<never>) => async (other?: string) => {
    s3();
    const client = await getClient(other ?? (region as string));
    // Loading takes a moment, in which somebody else may have signed in.
    s3();
    return client;
  };
  const held = Object.entries(services.aws).map(([name, getClient]) => [name, hold(getClient as never)]);
  return { s3, ...Object.fromEntries(held) };
}
