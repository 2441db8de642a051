import type {
  EndpointTlsRequest,
  EndpointTlsResult,
  NetworkSettingsView,
  ProxyRequest,
  ProxySettings,
} from '@corvane/bridge/connections/networkSettings.ts';
import type { Shell } from '@corvane/shell';
import type { NodeHttpHandler } from '@smithy/node-http-handler';
import { messageOf } from '../../errors/messageOf.ts';
import { loadCaBundleFile } from './caBundle.ts';
import { checkEndpointTls, endpointSettingsKey } from './endpointTls.ts';
import {
  type ClientTarget,
  hasNetworkOverrides,
  type NetworkOptions,
  networkOptionsFingerprint,
} from './networkOptions.ts';
import { checkProxySettings, proxyEnvFromEnvironment, redactProxyUrl } from './proxy.ts';
import {
  type ClientNetworkConfig,
  clientNetworkConfig,
  createRequestHandler,
  type Timeouts,
} from './requestHandler.ts';
import { type NetworkResolution, resolveNetworkOptions } from './resolveOptions.ts';
import { type NetworkSettingsRecord, SavedNetworkSettings } from './savedNetworkSettings.ts';

/** Certificates and proxies: what the user has set, and what follows from it for every client of the program. */
export class NetworkSettings {
  readonly #saved: SavedNetworkSettings;
  readonly #env: NodeJS.ProcessEnv;
  readonly #listeners = new Set<() => void>();
  /** Long-lived handlers by their user's key. */
  readonly #handlers = new Map<string, { fingerprint: string; handler: NodeHttpHandler }>();
  #activeProfile: string | null = null;
  #lastWarning = '';

  constructor(shell: Pick<Shell, 'settings'>, env = process.env) {
    this.#saved = new SavedNetworkSettings(shell);
    this.#env = env;
  }

  readNetworkSettings(): NetworkSettingsRecord {
    return this.#saved.read();
  }

  /** Sets, or with neither a CA bundle nor self-signed certificates removes, what holds for an endpoint. */
  setEndpointTlsSettings(input: EndpointTlsRequest): EndpointTlsResult {
    const result = checkEndpointTls(input);
    const endpoints = { ...this.#saved.read().endpoints };
    if (result.settings) endpoints[result.key] = result.settings;
    else delete endpoints[result.key];
    this.#save({ endpoints });
    return result;
  }

  removeEndpointTlsSettings(endpoint: string): void {
    const { [endpointSettingsKey(endpoint)]: _, ...endpoints } = this.#saved.read().endpoints;
    this.#save({ endpoints });
  }

  setProxySettings(input: ProxyRequest): ProxySettings {
    const proxy = checkProxySettings(input);
    this.#save({ proxy });
    return proxy;
  }

  #save(values: Parameters<SavedNetworkSettings['write']>[0]): void {
    this.#saved.write(values);
    for (const { handler } of this.#handlers.values()) handler.destroy();
    this.#handlers.clear();
    for (const listener of this.#listeners) {
      try {
        listener();
      } catch (error) {
        console.error('[connectionNetworkSettings] change listener failed', error);
      }
    }
  }

  /** Calls the listener after every change, until the returned function is called. */
  onNetworkSettingsChanged(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** Sets the AWS profile whose CA bundle holds for clients that name none. */
  setActiveNetworkProfile(name: string | null): void {
    this.#activeProfile = name?.trim() || null;
  }

  /** Finds out what holds for the connections to a target, AWS unless an endpoint is given. It never fails. */
  resolveNetworkOptions(target: ClientTarget = {}): NetworkResolution {
    const profileName = target.profileName?.trim() || this.#activeProfile;
    let settings: Pick<NetworkSettingsRecord, 'endpoints' | 'proxy'> = {
      endpoints: {},
      proxy: { mode: 'environment' },
    };
    const problems: string[] = [];
    try {
      settings = this.#saved.read();
    } catch (error) {
      problems.push(messageOf(error));
    }
    const resolution = resolveNetworkOptions(settings, { ...target, profileName }, this.#env);
    return { ...resolution, problems: [...problems, ...resolution.problems] };
  }

  /** What to add to the configuration of a new AWS client: `new S3Client({ …, ...awsClientNetworkConfig(target) })`. */
  awsClientNetworkConfig(target?: ClientTarget): ClientNetworkConfig {
    return clientNetworkConfig(this.#optionsFor(target));
  }

  /** A new request handler with time-outs of the caller's; none when the client's own would do. */
  awsRequestHandlerWith(target: ClientTarget, timeouts: Timeouts): NodeHttpHandler | undefined {
    return createRequestHandler(this.#optionsFor(target), timeouts);
  }

  /** One request handler for all clients that ask with this key, for as long as the settings stay. */
  cachedAwsRequestHandler(
    key: string,
    target: ClientTarget,
    timeouts: Timeouts,
  ): NodeHttpHandler | undefined {
    const options = this.#optionsFor(target);
    const fingerprint = networkOptionsFingerprint(options);
    const cached = this.#handlers.get(key);
    if (cached?.fingerprint === fingerprint) return cached.handler;
    cached?.handler.destroy();
    this.#handlers.delete(key);
    const handler = createRequestHandler(options, timeouts);
    if (handler) this.#handlers.set(key, { fingerprint, handler });
    return handler;
  }

  /** The options as they are now, for another thread; nothing when nothing has to be changed there. */
  networkOptionsSnapshot(target?: ClientTarget): NetworkOptions | undefined {
    const { options } = this.resolveNetworkOptions(target);
    return hasNetworkOverrides(options) ? options : undefined;
  }

  /** The settings as the user is to see them. */
  describeNetworkSettings(): NetworkSettingsView {
    const { endpoints, proxy } = this.#saved.read();
    const { HTTPS_PROXY, HTTP_PROXY, NO_PROXY } = proxyEnvFromEnvironment(this.#env) ?? {};
    const awsCaBundle = this.#env.AWS_CA_BUNDLE?.trim();
    return {
      endpoints: Object.entries(endpoints).map(([endpoint, settings]) => ({
        endpoint,
        ...settings,
        allowSelfSigned: settings.allowSelfSigned === true,
        ...(settings.caBundlePath && describeCaBundle(settings.caBundlePath)),
      })),
      proxy,
      environment: {
        ...(HTTPS_PROXY && { httpsProxy: redactProxyUrl(HTTPS_PROXY) }),
        ...(HTTP_PROXY && { httpProxy: redactProxyUrl(HTTP_PROXY) }),
        ...(NO_PROXY && { noProxy: NO_PROXY }),
        ...(awsCaBundle && { awsCaBundle }),
      },
    };
  }

  /** The options for a target. What could not be applied is logged, but not the same again and again. */
  #optionsFor(target?: ClientTarget): NetworkOptions {
    const { options, problems } = this.resolveNetworkOptions(target);
    const warning = problems.join('; ');
    if (warning && warning !== this.#lastWarning) {
      this.#lastWarning = warning;
      console.warn(`[connectionNetworkSettings] ${warning}`);
    }
    return options;
  }
}

function describeCaBundle(
  path: string,
): Pick<NetworkSettingsView['endpoints'][number], 'caSummary' | 'caError'> {
  try {
    return { caSummary: loadCaBundleFile(path).summary };
  } catch (error) {
    return { caError: messageOf(error) || 'Unreadable CA bundle' };
  }
}
