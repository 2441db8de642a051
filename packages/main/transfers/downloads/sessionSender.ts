import type { S3Client } from '@aws-sdk/client-s3';
import { isExpiredSignIn } from '../../awsErrors.ts';
import { isSameOwner, type S3ClientManager, type S3Sender, type SignIn } from '../../connections/index.ts';

export interface SenderServices {
  clients: Pick<S3ClientManager, 'getClient' | 'renewExpired'>;
  identity: Pick<SignIn['identity'], 'currentOwner'>;
}

/** Sends the requests of one download. Renewed keys of the same sign-in are taken up; those of another one never. */
export async function sessionSender(
  client: S3Client,
  { clients, identity }: SenderServices,
): Promise<S3Sender['send']> {
  const owner = identity.currentOwner();
  const region = await client.config.region();
  const currentClient = () =>
    owner && isSameOwner(owner, identity.currentOwner()) ? clients.getClient(region) : client;
  return async (command, options) => {
    try {
      return await currentClient().send(command, options);
    } catch (error) {
      if (!isExpiredSignIn(error)) throw error;
      await clients.renewExpired();
      return await currentClient().send(command, options);
    }
  };
}
