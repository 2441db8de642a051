import { ask, request } from '../declare.ts';
import type { Answer, Done } from '../failure.ts';

export interface ProxyRequest {
  bucket: string;
  key: string;
  /** In whole minutes, from 1 to 60; 15 unless given. */
  ttlMinutes?: number | undefined;
  /** Lets any web page on this computer read it that has the address. */
  allowCors?: boolean | undefined;
}

interface ObjectProxy {
  proxyId: string;
  /** ISO text in UTC. */
  expiresAt: string;
  allowCors: boolean;
  bindAddress: '127.0.0.1';
}

/** Who has the `url` can read the object. */
export type StartedProxy = ObjectProxy & { url: string };

export interface RunningProxy extends ObjectProxy {
  bucket: string;
  key: string;
  region: string;
  /** Why the last program that asked for the object got nothing, if it did not. */
  failure?: string | undefined;
}

/** A server on this computer that passes one object on to other programs. */
export const objectProxyRequests = {
  localObjectProxyStart: request<ProxyRequest & { confirm: boolean }, Answer<StartedProxy>>(
    'localObjectProxy:start',
    'reads',
  ),
  /** Stops a proxy. One that is not running counts as stopped. */
  localObjectProxyStop: request<{ proxyId: string; confirm: boolean }, Done>(
    'localObjectProxy:stop',
    'reads',
  ),
  localObjectProxyStatus: ask<{ success: true; proxies: RunningProxy[] }>('localObjectProxy:status', 'reads'),
};
