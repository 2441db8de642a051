/*
 * Describes S3-compatible servers to the diagnosis in two forms: one for an open session, one for
 * a server where signing in failed. Each names a single server, which is also the one that tells
 * identity. The first may test its keys by listing buckets at that same server; the second reports
 * its credentials as skipped.
 */
import type { EndpointConfig } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import type { AuthCheck } from '@corvane/bridge/sign-in/authDoctor.ts';
import {
  accessKeyHint,
  clientNetworkConfig,
  createCompatibleS3Client,
  listBucketNames,
  type NetworkOptions,
  type Session,
  type SessionCredentials,
} from '../../connections/index.ts';
import { explainRefusal } from './refusal.ts';
import { credentials, identity, type Subject, soon } from './subject.ts';

/** The session at a compatible server. AWS is asked nothing: it must never get the keys for that. */
export function compatibleSession(
  { currentCredentials: keys, currentProfileName: name }: Readonly<Session>,
  endpoint: EndpointConfig,
  mayAskServer: boolean,
): Subject {
  const url = new URL(endpoint.endpoint);
  const source = credentials({
    status: 'pass',
    summary: `Access key ${accessKeyHint(keys?.accessKeyId)}, for this server only.`,
  });
  // A profile name that equals the host would be said twice, so it is left out: “lab” at
  // nas.local:9000 keeps its name, while “nas.local:9000” gives just “Active session at
  // nas.local:9000”.
  return {
    label: `Active session${name && name !== url.host ? ` “${name}”` : ''} at ${url.host}`,
    target: { endpoint: endpoint.endpoint },
    servers: [{ url, tellsIdentity: true }],
    async identify(options, unreached) {
      // If keys are missing, asking is not permitted or the server was not reached, nothing is
      // sent and the check counts as skipped, not failed.
      const check =
        keys && mayAskServer && !unreached ? await tryKeys(keys, endpoint, options) : unknownIdentity;
      return { checks: [source, check] };
    },
  };
}

/** A server where signing in has failed. The keys for it were typed, and are not kept anywhere. */
export function triedServer(endpoint: EndpointConfig): Subject {
  const url = new URL(endpoint.endpoint);
  return {
    label: `The way to ${url.host}`,
    target: { endpoint: endpoint.endpoint },
    servers: [{ url, tellsIdentity: true }],
    identify: async () => ({
      checks: [
        credentials({
          status: 'skipped',
          summary: 'Not examined, as nobody is signed in to this server.',
          detail: 'What it has answered to the keys stands in the error that you saw.',
        }),
      ],
    }),
  };
}

const unknownIdentity = identity({
  status: 'skipped',
  summary: 'Not examined. Only AWS tells whose keys are, and those for this server are never sent there.',
  detail: 'A signed request can still verify that the server accepts them.',
});

async function tryKeys(
  keys: SessionCredentials,
  endpoint: EndpointConfig,
  options: NetworkOptions,
): Promise<AuthCheck> {
  // The Region is a setting of the client, not part of what it signs with, so it is split off.
  const { region, ...credentials } = keys;
  const client = createCompatibleS3Client({ region, endpoint, credentials, ...clientNetworkConfig(options) });
  try {
    await listBucketNames(client, soon().abortSignal);
    return identity({ status: 'pass', summary: 'The server accepts the keys.' });
  } catch (error) {
    const circumstances = {
      remedy: { giveKeys: 'Connect again with', renew: 'Connect again with new keys.' },
      way: { server: new URL(endpoint.endpoint).host },
      hidden: [keys.accessKeyId, keys.secretAccessKey, keys.sessionToken],
    };
    // A refusal becomes a failed check instead of a rejection, so identify can still return the
    // source check beside it.
    return identity({ status: 'fail', ...explainRefusal(error, circumstances) });
  } finally {
    // The client serves this one request, so it is closed after success and failure alike.
    client.destroy();
  }
}
