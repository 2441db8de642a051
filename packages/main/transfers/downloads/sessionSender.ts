import { isExpiredSignIn } from '../../awsErrors.ts';
import { isSameOwner, type S3ClientManager, type SignIn } from '../../connections/index.ts';
import type { S3Sender } from './downloadOptions.ts';

export interface SenderServices {
  clients: Pick<S3ClientManager, 'getClient' | 'renewExpired'>;
  identity: Pick<SignIn['identity'], 'currentOwner'>;
}

/** Sends the requests of one download. Renewed keys of the same sign-in are taken up; those of another one never. */
export function sessionSender({ clients, identity }: SenderServices): S3Sender {
  const client = clients.getClient();
  const owner = identity.currentOwner();
  const currentClient = () =>
    owner && isSameOwner(owner, identity.currentOwner()) ? clients.getClient() : client;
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
