import type { EndpointTlsSettings, ProxySettings } from '@corvane/bridge/connections/networkSettings.ts';
import type { Shell } from '@corvane/shell';
import { StoreFile } from '../../disk/storeFile.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { endpointSettingsKey } from './endpointTls.ts';
import { isAwsOwnedHost } from './hosts.ts';
import { normalizeNoProxy, normalizeProxyUrl } from './proxy.ts';

export interface NetworkSettingsRecord {
  version: 1;
  /** By the endpoint's key; only endpoints for which something is set. */
  endpoints: Record<string, EndpointTlsSettings>;
  proxy: ProxySettings;
}

/** The store may hold anything: it is a file that others can write to. */
type Stored = { [Key in keyof NetworkSettingsRecord]: unknown };

/** The network settings on disk. What is read is checked again, and kept until the next change. */
export class SavedNetworkSettings {
  readonly #file: StoreFile<Stored>;
  #record: NetworkSettingsRecord | undefined;

  constructor(shell: Pick<Shell, 'settings'>) {
    const defaults = { version: 1, endpoints: {}, proxy: { mode: 'environment' } };
    this.#file = new StoreFile(shell, 'connection-network-settings', defaults);
  }

  read(): NetworkSettingsRecord {
    if (!this.#record) {
      const { endpoints, proxy } = this.#file.replaceable.all();
      this.#record = { version: 1, endpoints: readEndpoints(endpoints), proxy: readProxy(proxy) };
    }
    return this.#record;
  }

  write(values: Partial<Pick<NetworkSettingsRecord, 'endpoints' | 'proxy'>>): void {
    this.#file.replaceable.set(values);
    this.#record = undefined;
  }
}

function readEndpoints(stored: unknown): NetworkSettingsRecord['endpoints'] {
  const endpoints: NetworkSettingsRecord['endpoints'] = {};
  for (const [endpoint, value] of Object.entries(isRecord(stored) ? stored : {})) {
    const key = orNothing(endpointSettingsKey, endpoint);
    if (!key || !isRecord(value)) continue;
    const { caBundlePath, allowSelfSigned, updatedAt } = value;
    const settings: EndpointTlsSettings = {
      ...(typeof caBundlePath === 'string' && caBundlePath.trim() && { caBundlePath }),
      ...(allowSelfSigned === true && !isAwsOwnedHost(new URL(key).hostname) && { allowSelfSigned }),
      updatedAt: typeof updatedAt === 'string' ? updatedAt : new Date(0).toISOString(),
    };
    if (settings.caBundlePath || settings.allowSelfSigned) endpoints[key] = settings;
  }
  return endpoints;
}

function readProxy(stored: unknown): ProxySettings {
  const { mode, url, noProxy } = isRecord(stored) ? stored : {};
  if (mode === 'off') return { mode };
  const proxy = mode === 'manual' && orNothing(normalizeProxyUrl, url);
  if (!proxy) return { mode: 'environment' };
  const bypass = orNothing(normalizeNoProxy, noProxy);
  return { mode: 'manual', url: proxy, ...(bypass && { noProxy: bypass }) };
}

/** What a check makes of a value, or nothing when it refuses it. */
function orNothing(check: (value: unknown) => string, value: unknown): string | undefined {
  try {
    return check(value);
  } catch {
    return undefined;
  }
}
