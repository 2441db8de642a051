import { hash } from 'node:crypto';
import { once } from 'node:events';
import { mkdir } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { request } from 'node:https';
import { join } from 'node:path';
import type { DetailedPeerCertificate, TLSSocket } from 'node:tls';
import { createAgents, defaultTrustedCertificates, type NetworkOptions } from '../../connections/index.ts';
import { writeForOwner } from '../../disk/writeForOwner.ts';

/**
 * The proxy and the certificates of a connection, as rclone takes them. It knows only one file of certificates in place of the
 * usual ones, which is written into `folder`.
 */
export async function networkEnvironment(
  options: NetworkOptions | undefined,
  endpoint: string | undefined,
  folder: string,
): Promise<Record<string, string>> {
  if (!options) return {};
  const own = [...(options.extraCa ?? []), ...(await selfSignedCertificates(options, endpoint))];
  if (own.length === 0) return { ...options.proxyEnv };
  const certificates = [...defaultTrustedCertificates(), ...own].join('\n');
  const path = join(folder, `certificates-${hash('sha256', certificates).slice(0, 16)}.pem`);
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await writeForOwner(path, certificates);
  return { ...options.proxyEnv, RCLONE_CA_CERT: path };
}

/** Where certificates may be self-signed, the one that the server shows now is trusted, and no other. */
async function selfSignedCertificates(
  options: NetworkOptions,
  endpoint: string | undefined,
): Promise<string[]> {
  if (!options.allowSelfSigned || !endpoint?.startsWith('https:')) return [];
  const agent = createAgents(options)?.httpsAgent;
  if (!agent) return [];
  try {
    const signal = AbortSignal.timeout(10_000);
    const [response] = await once(request(endpoint, { method: 'HEAD', agent, signal }).end(), 'response');
    const socket = (response as IncomingMessage).socket as TLSSocket;
    (response as IncomingMessage).resume();
    return socket.authorized ? [] : chainOf(socket.getPeerCertificate(true));
  } finally {
    agent.destroy();
  }
}

function chainOf(first: DetailedPeerCertificate): string[] {
  const chain = new Set<DetailedPeerCertificate>();
  for (let one = first; one?.raw && !chain.has(one); one = one.issuerCertificate) chain.add(one);
  return [...chain].map(({ raw }) => {
    const lines = raw.toString('base64').match(/.{1,64}/g)!;
    return ['-----BEGIN CERTIFICATE-----', ...lines, '-----END CERTIFICATE-----'].join('\n');
  });
}
