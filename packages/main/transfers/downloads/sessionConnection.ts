/*
 * Fixes, when a download begins, its network options and the sign-in it belongs to, and gives it a
 * function that sends its commands. The client is chosen anew for each command, so a long download
 * can go on after its keys were renewed.
 */
import {
  isSameOwner,
  type NetworkSettings,
  type S3ClientManager,
  type SignIn,
} from '../../connections/index.ts';
import { isExpiredSignIn } from '../../errors/awsErrors.ts';
import type { DownloadOptions, S3Sender } from './downloadOptions.ts';

export interface ConnectionServices {
  clients: Pick<S3ClientManager, 'getClient' | 'getEndpointConfig' | 'getProfileName' | 'renewExpired'>;
  identity: Pick<SignIn['identity'], 'currentOwner'>;
  network: Pick<NetworkSettings, 'networkOptionsSnapshot'>;
}

/** How downloads that begin now reach the storage. */
export function sessionConnection(
  services: ConnectionServices,
): Pick<DownloadOptions, 'send' | 'networkOptions'> {
  const { clients, network } = services;
  return {
    send: sessionSender(services),
    networkOptions: network.networkOptionsSnapshot({
      endpoint: clients.getEndpointConfig()?.endpoint,
      profileName: clients.getProfileName(),
    }),
  };
}

/** Sends the requests of one download. Renewed keys of the same sign-in are taken up; those of another one never. */
function sessionSender({ clients, identity }: ConnectionServices): S3Sender {
  const client = clients.getClient();
  const owner = identity.currentOwner();
  // Without an owner at the start, or once the owner differs, the client from the beginning is
  // kept.
  const currentClient = () =>
    owner && isSameOwner(owner, identity.currentOwner()) ? clients.getClient() : client;
  return async (command, options) => {
    try {
      return await currentClient().send(command, options);
    } catch (error) {
      // Only an expired sign-in leads to a second attempt, with the client chosen again after
      // renewal; if that fails too, the caller gets the error.
      if (!isExpiredSignIn(error)) throw error;
      await clients.renewExpired();
      return await currentClient().send(command, options);
    }
  };
}
