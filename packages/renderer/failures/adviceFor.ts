import { credentialsStore } from '../connections/index.ts';
import type { Problem } from './problemOf.ts';

/**
 * One sentence on what is wrong and what helps; none where only the server's own words tell. The permission is what the
 * request needs, as in "s3:ListBucket".
 */
export function adviceFor(problem: Problem, permission?: string): string | undefined {
  const { endpointUrl, region } = credentialsStore.getState();
  switch (problem) {
    case 'permission':
      return `This sign-in lacks ${permission ? `the permission ${permission} here` : 'a permission that this needs'}. Ask whoever manages your storage for it, or use another account.`;
    case 'publicAccess':
      return 'Block Public Access refuses what would open this bucket to everyone. Change those settings first if the bucket is meant to be public.';
    case 'session':
      return endpointUrl
        ? 'The server does not accept the keys of this connection. Check them, or sign in again.'
        : 'Your sign-in has expired or is not accepted any more. Sign in again to go on.';
    case 'clock':
      return 'The clock of this computer differs too much from the server’s. Set the right time, then try again.';
    case 'region':
      return endpointUrl
        ? `The server expects requests for another Region than “${region}”. Change the Region of the connection.`
        : `The bucket is in another Region than “${region}”. Sign in again with the bucket’s own Region.`;
    case 'certificate':
      return 'No secure connection to the server could be made. If it is your own, or behind a company’s proxy, add its certificate to the network settings.';
    case 'unreachable':
      return `${endpointUrl ? `The server at ${endpointUrl}` : 'AWS'} cannot be reached. Check your network, VPN and proxy, then try again.`;
    case 'bucket':
      return 'The bucket is gone, or this connection cannot see it. Refresh the list of buckets to see which there are.';
    case 'busy':
      return 'The server is too busy to answer. Wait a moment, then try again.';
    case 'unsupported':
      return 'This server does not support that. Use it with an AWS account.';
    case 'unknown':
      return undefined;
  }
}
