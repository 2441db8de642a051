import { hash } from 'node:crypto';
import { namesProxy, type ProxyEnv, redactProxyUrl } from './proxy.ts';

/** Where a client is to connect to. */
export interface ClientTarget {
  /** The endpoint of a compatible server; AWS unless given. */
  endpoint?: string | undefined;
  /** The AWS profile whose CA bundle holds; the session's unless given. */
  profileName?: string | null | undefined;
}

/** What holds for the connections to one target: plain data, which can go to another thread. */
export interface NetworkOptions {
  /** What the options come from, to be shown. */
  sources: string[];
  proxyEnv?: ProxyEnv;
  /** The host that the certificate settings are limited to, with its subdomains. */
  scopeHost?: string;
  /** Certificates, as PEM, that are trusted beside the usual ones. */
  extraCa?: string[];
  allowSelfSigned?: boolean;
}

/** Whether the options change anything: a scope alone does not. */
export function hasNetworkOverrides(options: NetworkOptions | undefined): options is NetworkOptions {
  if (!options) return false;
  const { extraCa, allowSelfSigned, scopeHost, proxyEnv } = options;
  return Boolean(extraCa?.length || (allowSelfSigned && scopeHost) || namesProxy(proxyEnv));
}

/** Tells options apart, to keep clients by; it holds neither certificates nor a proxy's credentials. */
export function networkOptionsFingerprint(options: NetworkOptions | undefined): string {
  if (!hasNetworkOverrides(options)) return 'default';
  const { extraCa = [], scopeHost, allowSelfSigned, proxyEnv } = options;
  return [
    `ca:${extraCa.length}:${hash('sha256', extraCa.join('\n'))}`,
    `scope:${scopeHost || '*'}`,
    `insecure:${allowSelfSigned ? 1 : 0}`,
    `proxy:${redactProxyUrl(proxyEnv?.HTTPS_PROXY || proxyEnv?.HTTP_PROXY) ?? 'none'}`,
    `noproxy:${proxyEnv?.NO_PROXY ?? ''}`,
  ].join('|');
}
