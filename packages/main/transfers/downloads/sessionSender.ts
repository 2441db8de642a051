import type { S3Client } from '@aws-sdk/client-s3';
import type { S3ClientManager, S3Sender, SignIn } from '../../connections/index.ts';
import { isExpiredSignInError } from '../upload-worker/run/failures.ts';

export interface SenderServices {
  clients: Pick<S3ClientManager, 'getClient' | 'renewExpired'>;
  identity: Pick<SignIn['identity'], 'currentEditInPlaceIdentity'>;
}

/** Sends the requests of one download. Renewed keys of the same sign-in are taken up; those of another one never. */
export async function sessionSender(
  client: S3Client,
  { clients, identity }: SenderServices,
): Promise<S3Sender['send']> {
  const region = await client.config.region();
  const owner = identity.currentEditInPlaceIdentity();
  const currentClient = () =>
    identity.currentEditInPlaceIdentity() === owner ? clients.getClient(region) : client;
  return async (command, options) => {
    try {
      return await currentClient().send(command, options);
    } catch (error) {
      if (!isExpiredSignInError(error)) throw error;
      await clients.renewExpired();
      return await currentClient().send(command, options);
    }
  };
}
