import type { Agent } from 'node:http';
import { createAgents, type NetworkSettings } from '../../connections/index.ts';

/**
 * Makes the connection to a source by the user's proxy and with the certificates that he trusts; nothing when Node.js's
 * own agent would do the same. No source may show a certificate that nobody has signed.
 */
export function sourceAgent(
  url: URL,
  network: Pick<NetworkSettings, 'networkOptionsSnapshot'>,
): Agent | undefined {
  const { proxyEnv, extraCa = [] } = network.networkOptionsSnapshot() ?? {};
  // The link may lead to the user's own S3 server.
  const { extraCa: ofServer = [] } = network.networkOptionsSnapshot({ endpoint: url.origin }) ?? {};
  const agents = createAgents({
    sources: [],
    extraCa: [...extraCa, ...ofServer],
    ...(proxyEnv && { proxyEnv }),
  });
  return url.protocol === 'https:' ? agents?.httpsAgent : agents?.httpAgent;
}
