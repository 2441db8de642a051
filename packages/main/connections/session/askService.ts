import { requireInput } from '../../requests/inputs.ts';
import { checkAwsRegionName } from './awsRegionName.ts';
import type { AwsClient } from './closeWhenIdle.ts';
import { holdClient, type SignedIn } from './heldClient.ts';
import type { GetServiceClient, S3ClientManager } from './s3ClientManager.ts';

/** What queries to AWS services need of the program. */
export interface QueryServices extends SignedIn {
  clients: S3ClientManager;
}

/** Asks an AWS service in one Region, for who is signed in when the request begins and for nobody else. */
export type AskService<Client> = <Reply>(
  region: unknown,
  ask: (client: Client) => Promise<Reply>,
) => Promise<Reply>;

export function serviceAsker<Client extends AwsClient>(
  services: SignedIn,
  getClient: GetServiceClient<Client>,
  withoutRegion: string,
): AskService<Client> {
  return async (region, ask) => {
    requireInput(region, withoutRegion, 'Error');
    requireInput(services.identity.currentOwner(), 'No credentials found', 'Error');
    checkAwsRegionName(region as string);
    const checkSignIn = holdClient(services);
    const client = await getClient(region as string);
    checkSignIn();
    return await ask(client);
  };
}
