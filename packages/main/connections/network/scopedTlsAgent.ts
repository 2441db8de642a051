import https from 'node:https';
import type { Duplex } from 'node:stream';
import tls, { type SecureContext } from 'node:tls';
import { hostInScope, isAwsOwnedHost, normalizeHost } from './hosts.ts';
import { insecureVerificationError } from './selfSigned.ts';

/** How certificates are judged, and for which host. */
interface ScopedTls {
  /** All certificates to trust, as PEM; the default trust store unless given. */
  ca?: string[] | undefined;
  /** The one host, with its subdomains, that this holds for; any host unless given. */
  scopeHost?: string | undefined;
  /** Only with a scope, and never for AWS. */
  allowSelfSigned?: boolean | undefined;
}

interface TlsOverrides {
  ca?: string[] | undefined;
  rejectUnauthorized: boolean;
  /** The agent judges the server's certificate itself. */
  insecure: boolean;
}

/** Makes connections that trust other certificates, but only to the host that this was set for. */
export class ScopedTlsAgent extends https.Agent {
  readonly #tls: ScopedTls;
  /** Made once: taking in all the certificates again for each connection would take 10 ms. */
  #trust: SecureContext | undefined;
  /** Node.js itself loses sight of a connection to a proxy that does not lead to the server yet, or never will. */
  readonly #open = new Set<Duplex>();

  constructor(scoped: ScopedTls, options: https.AgentOptions) {
    // A resumed TLS session would skip the check of the host name, which a self-signed certificate has to pass.
    super(scoped.allowSelfSigned ? { ...options, maxCachedSessions: 0 } : options);
    this.#tls = scoped;
  }

  /** What holds for connections to a host. */
  tlsOverridesFor(host: string): TlsOverrides {
    const { ca, scopeHost, allowSelfSigned = false } = this.#tls;
    if (scopeHost && !hostInScope(host, scopeHost)) return { rejectUnauthorized: true, insecure: false };
    const insecure = allowSelfSigned && Boolean(scopeHost) && !isAwsOwnedHost(host);
    return { ca, rejectUnauthorized: !insecure, insecure };
  }

  override createConnection(
    options: https.RequestOptions & tls.ConnectionOptions,
    callback?: (error: Error | null, socket: Duplex) => void,
  ): Duplex | null | undefined {
    const host = normalizeHost(options.servername || options.host || options.hostname);
    const { ca, rejectUnauthorized, insecure } = this.tlsOverridesFor(host);
    const { ca: _, secureContext: __, ...others } = options;
    // What the user trusts need not be signed by itself: it may be a server's own certificate, for example.
    if (ca) this.#trust ??= tls.createSecureContext({ ca, allowPartialTrustChain: true });
    const scoped = { ...others, rejectUnauthorized, ...(ca && { secureContext: this.#trust }) };

    // With a proxy, the socket returned leads only to there, and the callback gets the one to the server.
    const socket = super.createConnection(scoped, (error, tunnelled) => {
      const verify = insecure && tunnelled instanceof tls.TLSSocket;
      const refusal = error ?? ((verify && insecureVerificationError(tunnelled, host)) || null);
      if (refusal) socket?.destroy();
      callback?.(refusal, tunnelled);
    });
    if (insecure && socket instanceof tls.TLSSocket) {
      socket.once('secureConnect', () => {
        const refusal = insecureVerificationError(socket, host);
        if (refusal) socket.destroy(refusal);
      });
    }
    if (socket) {
      this.#open.add(socket);
      // Who waits for the connection hears of an error in other ways.
      socket.on('error', () => {}).on('close', () => this.#open.delete(socket));
    }
    return socket;
  }

  /** Closes all connections. A request that waits for one fails. */
  override destroy(): void {
    super.destroy();
    const hangUp = Object.assign(new Error('socket hang up'), { code: 'ECONNRESET' });
    for (const socket of this.#open) socket.destroy(hangUp);
  }
}
