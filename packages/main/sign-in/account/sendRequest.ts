import { once } from 'node:events';
import http, { type IncomingMessage } from 'node:http';
import https from 'node:https';
import { addAbortSignal } from 'node:stream';
import { text } from 'node:stream/consumers';
import { createAgents, type NetworkSettings } from '../../connections/index.ts';

export interface AccountRequest {
  method?: string;
  headers?: Record<string, string>;
  body?: string;
  signal?: AbortSignal;
}

export interface AccountAnswer {
  status: number;
  /** Whether the service has done what it was asked for. */
  ok: boolean;
  /** JSON, unless something else has answered than the service. */
  body: string;
}

/** Sends one request by the user's proxy and with the certificates that he trusts. It follows no redirect. */
export async function sendRequest(
  address: string,
  { signal, body = '', headers, method = 'GET' }: AccountRequest,
  network: Pick<NetworkSettings, 'networkOptionsSnapshot'>,
): Promise<AccountAnswer> {
  const agents = createAgents(network.networkOptionsSnapshot({ endpoint: new URL(address).origin }));
  const isSecure = address.startsWith('https:');
  const agent = isSecure ? agents?.httpsAgent : agents?.httpAgent;
  const request = (isSecure ? https : http).request(address, {
    method,
    // Node.js leaves it out where a body is rare, as with a deletion: the server would take that for another request.
    headers: { ...headers, 'Content-Length': Buffer.byteLength(body) },
    agent: agent ?? false,
    ...(signal && { signal }),
  });
  // Once there is an answer, its body fails as well.
  request.on('error', () => {}).on('close', () => agent?.destroy());
  request.end(body);
  const [answer] = (await once(request, 'response')) as [IncomingMessage];
  if (signal) addAbortSignal(signal, answer);
  const status = answer.statusCode!;
  return { status, ok: status >= 200 && status < 300, body: await text(answer) };
}
