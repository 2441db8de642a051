import type { ProxyRequest, ProxySettings } from '@corvane/bridge/connections/networkSettings.ts';

/** Proxies as environment variables name them. */
export interface ProxyEnv {
  HTTPS_PROXY?: string;
  HTTP_PROXY?: string;
  /** The hosts that are reached without a proxy, joined with a comma. */
  NO_PROXY?: string;
}

export function namesProxy(proxyEnv: ProxyEnv | undefined): proxyEnv is ProxyEnv {
  return Boolean(proxyEnv?.HTTPS_PROXY || proxyEnv?.HTTP_PROXY);
}

/** The proxies of an environment; the variables in capitals come first. */
export function proxyEnvFromEnvironment(env: NodeJS.ProcessEnv): ProxyEnv | undefined {
  const https = env.HTTPS_PROXY || env.https_proxy;
  const http = env.HTTP_PROXY || env.http_proxy;
  const none = env.NO_PROXY || env.no_proxy;
  if (!https && !http) return undefined;
  return {
    ...(https && { HTTPS_PROXY: https }),
    ...(http && { HTTP_PROXY: http }),
    ...(none && { NO_PROXY: none }),
  };
}

/** The proxy that carries requests to an address; none where they go directly. It goes by the rules of Node.js. */
export function proxyFor({ protocol, hostname, host }: URL, proxyEnv: ProxyEnv = {}): string | undefined {
  const { HTTPS_PROXY, HTTP_PROXY, NO_PROXY = '' } = proxyEnv;
  const isExcepted = NO_PROXY.toLowerCase()
    .split(',')
    .map((entry) => entry.trim())
    .some(
      (entry) =>
        ['*', host, hostname].includes(entry) ||
        (entry.startsWith('.') && `.${hostname}`.endsWith(entry)) ||
        (entry.startsWith('*.') && hostname.endsWith(entry.slice(1))),
    );
  return isExcepted ? undefined : protocol === 'https:' ? HTTPS_PROXY : HTTP_PROXY;
}

/** Checks what the user wants to have set. The message of a refusal is for the user. */
export function checkProxySettings({ mode, url, noProxy }: ProxyRequest): ProxySettings {
  if (!['environment', 'manual', 'off'].includes(mode)) {
    throw new Error('Proxy mode must be environment, manual, or off.');
  }
  if (mode !== 'manual') return { mode };
  if (!url?.trim()) throw new Error('Enter the proxy URL for manual mode.');
  const settings = { mode, url: normalizeProxyUrl(url) };
  const bypass = normalizeNoProxy(noProxy);
  return bypass ? { ...settings, noProxy: bypass } : settings;
}

/** Checks a proxy that the user enters and reduces it to its origin. The message of a refusal is for the user. */
export function normalizeProxyUrl(text: unknown): string {
  const url = URL.parse(String(text ?? '').trim());
  if (!url) throw new Error('Proxy must be an absolute URL such as http://proxy.example.com:8080');
  if (!['http:', 'https:'].includes(url.protocol)) {
    throw new Error('Proxy URL must use http:// or https://');
  }
  if (url.username || url.password) {
    throw new Error(
      'Do not store proxy credentials in the proxy URL. Set HTTPS_PROXY in the environment for authenticated proxies.',
    );
  }
  if (url.pathname !== '/' || url.search || url.hash) {
    throw new Error('Proxy URL must not include a path, query, or fragment.');
  }
  return url.origin;
}

/** Checks a list of hosts that need no proxy. The message of a refusal is for the user. */
export function normalizeNoProxy(text: unknown): string {
  const entries = String(text ?? '')
    .split(/[,\s]+/)
    .filter(Boolean);
  if (entries.length > 200) throw new Error('NO_PROXY may contain at most 200 entries.');
  const invalid = entries.find((entry) => !/^[a-z\d.*:[\]/-]{1,255}$/i.test(entry));
  if (invalid !== undefined) throw new Error(`Invalid NO_PROXY entry: ${invalid}`);
  return entries.join(',');
}

/** An unencoded sign in a password can end the host's part of a URL early. What stands there is then no host. */
const hasBrokenCredentials = (value: string) => /^[^/]*\/\/[^/?#\\]*[/?#\\].*@/s.test(value);

/** A proxy as it may be shown: without user, password and path. */
export function redactProxyUrl(value: string): string;
export function redactProxyUrl(value: string | undefined): string | undefined;
export function redactProxyUrl(value: string | undefined): string | undefined {
  if (!value) return undefined;
  const url = URL.parse(value);
  // `user:password@host` parses too, with the user as the scheme.
  if (!url?.host || hasBrokenCredentials(value)) return '[unparseable proxy value]';
  return `${url.protocol}//${url.username || url.password ? '[credentials]@' : ''}${url.host}`;
}

/** Whether Node.js takes a proxy that the environment names: some it passes over, at others it throws. */
export function isUsableProxy(value: string): boolean {
  if (!/^https?:\/\/\S+$/.test(value) || hasBrokenCredentials(value)) return false;
  try {
    const { username, password } = new URL(value);
    decodeURIComponent(username + password);
    return true;
  } catch {
    return false;
  }
}
