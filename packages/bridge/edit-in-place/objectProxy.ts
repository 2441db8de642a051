import { ask, request } from '../declare.ts';
import type { Answer, Done } from '../failure.ts';

interface ObjectProxy {
  proxyId: string;
  /** ISO text in UTC. */
  expiresAt: string;
  /** Whether any web page on this computer may read it. */
  allowCors: boolean;
  bindAddress: '127.0.0.1';
}

/** A server on this computer that passes one object on to other programs. */
export const objectProxyRequests = {
  /** Who has the `url` can read the object. */
  localObjectProxyStart: request<
    {
      bucket: string;
      key: string;
      /** In whole minutes, from 1 to 60. */
      ttlMinutes?: number | undefined;
      allowCors?: boolean | undefined;
      confirm: boolean;
    },
    Answer<ObjectProxy & { url: string }>
  >('localObjectProxy:start', 'reads'),
  /** One that is not running has stopped. */
  localObjectProxyStop: request<{ proxyId: string; confirm: boolean }, Done>(
    'localObjectProxy:stop',
    'reads',
  ),
  localObjectProxyStatus: ask<{
    success: true;
    proxies: (ObjectProxy & { bucket: string; key: string; region: string })[];
  }>('localObjectProxy:status', 'reads'),
};
