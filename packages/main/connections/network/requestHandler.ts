import { Agent as HttpAgent } from 'node:http';
import { NodeHttpHandler, type NodeHttpHandlerOptions } from '@smithy/node-http-handler';
import { defaultTrustedCertificates } from './distrustedRoots.ts';
import { normalizeHost } from './hosts.ts';
import { hasNetworkOverrides, type NetworkOptions } from './networkOptions.ts';
import { namesProxy } from './proxy.ts';
import { ScopedTlsAgent } from './scopedTlsAgent.ts';
import { type WatchfulOptions, WatchfulRequestHandler } from './watchfulRequestHandler.ts';

export interface Agents {
  httpsAgent: ScopedTlsAgent;
  /** Only for a proxy. */
  httpAgent?: HttpAgent;
}

export type Timeouts = Pick<NodeHttpHandlerOptions, 'connectionTimeout' | 'requestTimeout' | 'socketTimeout'>;

/** What to add to the configuration of a client of the AWS SDK. */
export interface ClientNetworkConfig {
  requestHandler?: NodeHttpHandler;
}

/** The agents that apply some options; none when Node.js's own would do the same. */
export function createAgents(options: NetworkOptions | undefined): Agents | undefined {
  if (!hasNetworkOverrides(options)) return undefined;
  const { extraCa, scopeHost, allowSelfSigned, proxyEnv } = options;
  const connections = {
    keepAlive: true,
    maxSockets: 50,
    ...(namesProxy(proxyEnv) && { proxyEnv: { ...proxyEnv } }),
  };
  return {
    httpsAgent: new ScopedTlsAgent(
      {
        ca: extraCa?.length ? [...defaultTrustedCertificates(), ...extraCa] : undefined,
        scopeHost: normalizeHost(scopeHost),
        allowSelfSigned,
      },
      connections,
    ),
    ...(connections.proxyEnv && { httpAgent: new HttpAgent(connections) }),
  };
}

/** A request handler for the AWS SDK's clients that applies some options; none when the SDK's own would do. */
export function createRequestHandler(
  options: NetworkOptions | undefined,
  timeouts: Timeouts = {},
): NodeHttpHandler | undefined {
  const agents = createAgents(options);
  return agents && new NodeHttpHandler({ ...timeouts, ...agents });
}

/** What applies some options to a client of the AWS SDK: `new S3Client({ …, ...clientNetworkConfig(options) })`. */
export function clientNetworkConfig(
  options: NetworkOptions | undefined,
  timeouts?: Pick<WatchfulOptions, 'socketTimeout' | 'pace'>,
): ClientNetworkConfig {
  return { requestHandler: new WatchfulRequestHandler({ ...createAgents(options), ...timeouts }) };
}
