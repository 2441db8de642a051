import type { ProxySettings } from '@corvane/bridge/connections/networkSettings.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { configSectionFor, loadAwsSharedFiles } from '../aws-files/sharedFiles.ts';
import { loadCaBundleFile } from './caBundle.ts';
import { endpointSettingsKey } from './endpointTls.ts';
import { normalizeHost } from './hosts.ts';
import type { ClientTarget, NetworkOptions } from './networkOptions.ts';
import {
  isUsableProxy,
  namesProxy,
  type ProxyEnv,
  proxyEnvFromEnvironment,
  redactProxyUrl,
} from './proxy.ts';
import type { NetworkSettingsRecord } from './savedNetworkSettings.ts';

/** The options for a target, and how they came about. */
export interface NetworkResolution {
  options: NetworkOptions;
  /** Settings that could not be applied, as sentences. */
  problems: string[];
  /** The CA bundle chosen, readable or not. */
  caBundlePath?: string;
  caBundleSource?: CaBundleSource;
  proxySource?: ProxySource;
}

type CaBundleSource = 'connection' | 'AWS_CA_BUNDLE' | 'profile ca_bundle';
type ProxySource = 'manual' | 'environment';

/** A proxy never carries requests to a service on this machine. */
const loopbackNoProxy = 'localhost,127.0.0.1,::1';

/** Finds out what holds for the connections to a target. It never fails: what cannot be applied is a problem. */
export function resolveNetworkOptions(
  { endpoints, proxy }: Pick<NetworkSettingsRecord, 'endpoints' | 'proxy'>,
  { endpoint, profileName }: ClientTarget,
  env: NodeJS.ProcessEnv,
): NetworkResolution {
  const { proxyEnv, source, problems } = resolveProxyEnv(proxy, env);
  const options: NetworkOptions = { sources: [] };
  const resolution: NetworkResolution = { options, problems };
  if (proxyEnv && source) {
    options.proxyEnv = proxyEnv;
    options.sources.push(source === 'manual' ? 'manual proxy' : 'HTTPS_PROXY environment');
    resolution.proxySource = source;
  }

  /** Takes in a CA bundle. `label` names it in the sources, `name` in a problem. */
  const trust = (path: string, source: CaBundleSource, label: string, name: string) => {
    resolution.caBundlePath = path;
    resolution.caBundleSource = source;
    try {
      options.extraCa = loadCaBundleFile(path).pems;
      options.sources.push(label);
    } catch (error) {
      problems.push(`${name}: ${messageOf(error) || 'unreadable'}`);
    }
  };

  if (!endpoint) {
    const bundle = awsCaBundle(profileName, env);
    if (bundle) trust(bundle.path, bundle.source, bundle.source, `${bundle.source} (${bundle.path})`);
    return resolution;
  }

  let key: string;
  try {
    key = endpointSettingsKey(endpoint);
  } catch (error) {
    problems.push(messageOf(error) || 'Invalid endpoint');
    return resolution;
  }
  const host = normalizeHost(new URL(key).hostname);
  options.scopeHost = host;
  const { caBundlePath, allowSelfSigned } = endpoints[key] ?? {};
  if (caBundlePath) trust(caBundlePath, 'connection', 'connection CA bundle', `Custom CA bundle for ${host}`);
  if (allowSelfSigned) {
    options.allowSelfSigned = true;
    options.sources.push('allow self-signed (insecure)');
  }
  return resolution;
}

/** The proxies to use, and where they come from. */
export function resolveProxyEnv(
  { mode, url, noProxy }: ProxySettings,
  env: NodeJS.ProcessEnv,
): { proxyEnv?: ProxyEnv; source?: ProxySource; problems: string[] } {
  const problems: string[] = [];
  if (mode === 'off') return { problems };
  if (mode === 'manual' && url) {
    const proxyEnv = { HTTPS_PROXY: url, HTTP_PROXY: url, NO_PROXY: withLoopback(noProxy) };
    return { proxyEnv, source: 'manual', problems };
  }
  const proxyEnv = proxyEnvFromEnvironment(env) ?? {};
  for (const name of ['HTTPS_PROXY', 'HTTP_PROXY'] as const) {
    const value = proxyEnv[name];
    if (!value || isUsableProxy(value)) continue;
    delete proxyEnv[name];
    problems.push(
      `${name} (${redactProxyUrl(value)}): Proxy URL must begin with http:// or https://, and special characters in its user name and password must be percent-encoded`,
    );
  }
  if (!namesProxy(proxyEnv)) return { problems };
  return {
    proxyEnv: { ...proxyEnv, NO_PROXY: withLoopback(proxyEnv.NO_PROXY) },
    source: 'environment',
    problems,
  };
}

function withLoopback(noProxy: string | undefined): string {
  return noProxy ? `${noProxy},${loopbackNoProxy}` : loopbackNoProxy;
}

/** The CA bundle that the AWS CLI would use as well. */
function awsCaBundle(
  profileName: string | null | undefined,
  env: NodeJS.ProcessEnv,
): { path: string; source: CaBundleSource } | undefined {
  const fromEnvironment = env.AWS_CA_BUNDLE?.trim();
  if (fromEnvironment) return { path: fromEnvironment, source: 'AWS_CA_BUNDLE' };
  const profile = profileName?.trim() || env.AWS_PROFILE || 'default';
  const path = configSectionFor(loadAwsSharedFiles({}, env), profile)?.ca_bundle;
  return path ? { path, source: 'profile ca_bundle' } : undefined;
}
