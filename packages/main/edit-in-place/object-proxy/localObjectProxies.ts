import { randomBytes, timingSafeEqual } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { RunningProxy, StartedProxy } from '@corvane/bridge/edit-in-place/objectProxy.ts';
import type { Frame } from '@corvane/shell';
import { isSameOwner, type S3ClientManager, type SignedIn, uninterrupted } from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { refuse, type ServedObject, serveObject } from './serveObject.ts';
import { validateLocalProxyInput } from './validateLocalProxyInput.ts';

export interface ObjectProxyServices {
  clients: Pick<S3ClientManager, 'getClient' | 'regionOf' | 'renewExpired'>;
  identity: SignedIn['identity'];
}

interface Proxy {
  readonly proxyId: string;
  readonly object: ServedObject;
  readonly owner: Owner;
  /** The window's document that has started it, and shows its address. */
  readonly frame: Frame | null;
  /** In milliseconds. */
  readonly expiresAt: number;
  /** The part of its address that nobody can guess. */
  readonly path: string;
  readonly server: Server;
  watch?: NodeJS.Timeout;
}

const bindAddress = '127.0.0.1';

/** How often a proxy looks whether it is to end, in milliseconds. One long timer would stand still while the computer sleeps. */
const checkInterval = 1000;

/**
 * How many connections readers can have to a proxy. Those of a program that has stopped reading stay open, and S3 has only
 * fifty for the window and them.
 */
const mostConnections = 20;

/** The objects that other programs on this computer can read, each for some time at an address that nobody can guess. */
export class LocalObjectProxies {
  readonly #services: ObjectProxyServices;
  readonly #running = new Map<string, Proxy>();

  constructor(services: ObjectProxyServices) {
    this.#services = services;
  }

  /**
   * Takes what the window has sent. The proxy speaks to S3 for who is signed in now, and ends with them. It ends with the
   * window's document too: after a reload or a crash nobody would see it any more.
   */
  async startLocalObjectProxy(input: unknown, frame: Frame | null): Promise<StartedProxy> {
    const { ttlMinutes, ...object } = validateLocalProxyInput(input);
    const { clients, identity } = this.#services;
    const owner = identity.currentOwner();
    if (!owner) throw codedError('NotLoggedIn', 'Not logged in');
    // Fails when the credentials have expired.
    clients.getClient();

    const proxy: Proxy = {
      proxyId: randomBytes(12).toString('hex'),
      object,
      owner,
      frame,
      expiresAt: Date.now() + ttlMinutes * 60_000,
      path: `/${randomBytes(32).toString('base64url')}/object`,
      // Readers come long after the window's request that has started the proxy.
      server: createServer(
        (request, response) => void uninterrupted(() => this.#answer(request, response, proxy)),
      ),
    };
    proxy.server.maxConnections = mostConnections;
    await once(proxy.server.listen(0, bindAddress), 'listening');
    proxy.watch = setInterval(() => this.stopOutdated(), checkInterval).unref();
    this.#running.set(proxy.proxyId, proxy);
    const { port } = proxy.server.address() as AddressInfo;
    return { ...describe(proxy), url: `http://${bindAddress}:${port}${proxy.path}` };
  }

  /** Ends it with everything that is being read through it. One that is not running has stopped. */
  async stopLocalObjectProxy(proxyId: string): Promise<void> {
    const proxy = this.#running.get(proxyId);
    if (!proxy) return;
    this.#running.delete(proxyId);
    clearInterval(proxy.watch);
    const closed = once(proxy.server.close(), 'close');
    proxy.server.closeAllConnections();
    await closed;
  }

  async stopAllLocalObjectProxies(): Promise<void> {
    await Promise.all([...this.#running.keys()].map((proxyId) => this.stopLocalObjectProxy(proxyId)));
  }

  /** Ends those whose time is over, and those whose user or window has gone. */
  stopOutdated(): void {
    for (const [proxyId, proxy] of this.#running) {
      if (this.#reasonToStop(proxy)) void this.stopLocalObjectProxy(proxyId);
    }
  }

  hasActiveLocalObjectProxy(): boolean {
    return this.#running.size > 0;
  }

  /** Without their addresses: only who has started one gets to know it. */
  list(): RunningProxy[] {
    return [...this.#running.values()].map((proxy) => {
      const { bucket, key, failure } = proxy.object;
      return { ...describe(proxy), bucket, key, region: this.#services.clients.regionOf(bucket), failure };
    });
  }

  async #answer(request: IncomingMessage, response: ServerResponse, proxy: Proxy): Promise<void> {
    if (!isAddressed(request, proxy.path)) return refuse(response, 404, 'Not found');
    const { clients } = this.#services;
    // A film goes on after the computer has slept. Where the keys cannot be renewed, there is no client for them either.
    await clients.renewExpired().catch(() => {});
    const reason = this.#reasonToStop(proxy);
    if (reason) {
      response.once('close', () => this.stopLocalObjectProxy(proxy.proxyId));
      return refuse(response, 410, reason, { connection: 'close' });
    }
    await serveObject(request, response, proxy.object, () => clients.getClient());
  }

  #reasonToStop({ owner, frame, expiresAt }: Proxy): string | undefined {
    if (!isSameOwner(owner, this.#services.identity.currentOwner())) {
      return 'This proxy stopped because the AWS profile changed.';
    }
    if (frame?.detached) return 'This proxy stopped because its window has gone.';
    return Date.now() < expiresAt ? undefined : 'This proxy has expired.';
  }
}

function describe({ proxyId, expiresAt, object: { allowCors } }: Proxy) {
  return { proxyId, expiresAt: new Date(expiresAt).toISOString(), allowCors, bindAddress } as const;
}

/**
 * Whether the reader knows the address. A web page that has had a name of its own lead to this computer would count as the
 * object's own page, and read it without being allowed to.
 */
function isAddressed({ url = '', headers: { host } }: IncomingMessage, path: string): boolean {
  const [given, expected] = [url.split('?', 1)[0]!, path].map((text) => Buffer.from(text));
  const isOwnName = host === undefined || /^(127\.0\.0\.1|localhost)(:\d+)?$/i.test(host);
  return isOwnName && given!.length === expected!.length && timingSafeEqual(given!, expected!);
}
