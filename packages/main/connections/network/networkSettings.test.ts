import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { rootCertificates } from 'node:tls';
import type { Shell } from '@corvane/shell';
import { openSettingsStore } from '@corvane/shell/storage/settingsStore.ts';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { networkOptionsFingerprint } from './networkOptions.ts';
import { NetworkSettings } from './networkSettings.ts';

const [root, otherRoot] = rootCertificates as [string, string];
const loopback = 'localhost,127.0.0.1,::1';
const endpoint = 'https://minio.test';

let folder: string;
let store: string;
let bundle: string;
let warnings: string[];

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'network-settings-'));
  store = join(folder, 'connection-network-settings.json');
  bundle = write('ca.pem', root);
  warnings = [];
  vi.spyOn(console, 'warn').mockImplementation((text) => warnings.push(text));
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

function write(name: string, content: string): string {
  writeFileSync(join(folder, name), content);
  return join(folder, name);
}

/** The settings as the program opens them, in an environment of the test's own. */
function open(env: NodeJS.ProcessEnv = {}): NetworkSettings {
  const settings: Shell['settings'] = (name, defaults = {}) => openSettingsStore(folder, name, { defaults });
  const noFiles = {
    AWS_CONFIG_FILE: join(folder, 'none'),
    AWS_SHARED_CREDENTIALS_FILE: join(folder, 'none'),
  };
  return new NetworkSettings({ settings }, { ...noFiles, ...env });
}

it('keeps what is set for an endpoint, in whatever form it is written', () => {
  const network = open();
  const set = { endpoint: 'HTTPS://MinIO.test:443/', caBundlePath: ` ${bundle} `, allowSelfSigned: false };
  const result = network.setEndpointTlsSettings(set);
  expect(result).toMatchObject({ key: endpoint, settings: { caBundlePath: bundle }, caSummary: {} });
  const { endpoints } = open().readNetworkSettings();
  expect(endpoints).toEqual({ [endpoint]: { caBundlePath: bundle, updatedAt: result.settings!.updatedAt } });

  expect(network.setEndpointTlsSettings({ endpoint, caBundlePath: '  ' })).toEqual({ key: endpoint });
  expect(open().readNetworkSettings()).toEqual({
    version: 1,
    endpoints: {},
    proxy: { mode: 'environment' },
  });
});

it.each([
  [{ endpoint: 'minio' }, 'Endpoint must be a valid absolute URL'],
  [
    { endpoint: 'https://s3.amazonaws.com.', allowSelfSigned: true },
    'Per-connection TLS overrides are for S3-compatible endpoints. For AWS, use AWS_CA_BUNDLE or ca_bundle in ~/.aws/config.',
  ],
  [
    { endpoint: 'http://localhost:9000', allowSelfSigned: true },
    'Confirm the insecure-certificate warning before allowing self-signed certificates.',
  ],
  [
    { endpoint: 'http://localhost:9000', allowSelfSigned: true, acknowledgeInsecure: true },
    'Self-signed certificate settings apply only to HTTPS endpoints.',
  ],
  [{ endpoint, caBundlePath: 'ca.pem' }, 'Use an absolute path for the CA bundle.'],
  [{ endpoint, caBundlePath: '/missing.pem' }, 'The CA bundle file was not found: /missing.pem'],
])('refuses %j and changes nothing', (input, message) => {
  const network = open();
  const changed = vi.fn();
  network.onNetworkSettingsChanged(changed);
  expect(() => network.setEndpointTlsSettings(input)).toThrow(message);
  expect([changed.mock.calls, network.readNetworkSettings().endpoints]).toEqual([[], {}]);
});

it('drops from the file what is not valid, with the next change for good', () => {
  const updatedAt = '2026-01-01T00:00:00.000Z';
  const stored = {
    endpoints: {
      'https://MinIO.test:443': { caBundlePath: 7, allowSelfSigned: true, updatedAt },
      'https://s3.amazonaws.com': { allowSelfSigned: true, updatedAt },
      'https://other.test': { caBundlePath: bundle, allowSelfSigned: 'yes' },
      'http://far.test': { allowSelfSigned: true },
      'https://list.test': [],
    },
    proxy: { mode: 'manual', url: 'http://me:secret@proxy:8080' },
  };
  write('connection-network-settings.json', JSON.stringify(stored));
  const network = open();
  const endpoints = {
    [endpoint]: { allowSelfSigned: true, updatedAt },
    'https://other.test': { caBundlePath: bundle, updatedAt: '1970-01-01T00:00:00.000Z' },
  };
  expect(network.readNetworkSettings()).toEqual({ version: 1, endpoints, proxy: { mode: 'environment' } });
  network.removeEndpointTlsSettings('https://unknown.test');
  expect(JSON.parse(readFileSync(store, 'utf8')).endpoints).toEqual(endpoints);
});

it('starts anew when the file is damaged, and keeps a copy of it', () => {
  write('connection-network-settings.json', '{"endpoints": {"https');
  const network = open();
  expect(network.networkOptionsSnapshot()).toBeUndefined();
  expect(network.setProxySettings({ mode: 'off' })).toEqual({ mode: 'off' });
  expect(open().readNetworkSettings().proxy).toEqual({ mode: 'off' });
  const copy = readdirSync(folder).find((name) => name.endsWith('.damaged'))!;
  expect(readFileSync(join(folder, copy), 'utf8')).toBe('{"endpoints": {"https');
  expect(warnings).toEqual([expect.stringContaining('is damaged')]);
});

it('leaves a file alone that only cannot be read, and makes clients all the same', () => {
  mkdirSync(store);
  const network = open();
  expect(network.awsClientNetworkConfig({ endpoint })).toMatchObject({ requestHandler: {} });
  const message = `The settings file ${store} cannot be read.`;
  expect(warnings).toEqual([`[connectionNetworkSettings] ${message}`]);
  expect(() => network.setProxySettings({ mode: 'off' })).toThrow(message);
  expect(readdirSync(folder)).toEqual(['ca.pem', 'connection-network-settings.json']);
});

it('tells everyone of a change, whatever one of them does', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const network = open();
  const told: string[] = [];
  network.onNetworkSettingsChanged(() => {
    throw new Error('broken');
  });
  const stop = network.onNetworkSettingsChanged(() => told.push(network.readNetworkSettings().proxy.mode));
  network.setProxySettings({ mode: 'off' });
  network.removeEndpointTlsSettings(endpoint);
  stop();
  network.setProxySettings({ mode: 'environment' });
  expect(told).toEqual(['off', 'off']);
  expect(error).toHaveBeenCalledWith(
    '[connectionNetworkSettings] change listener failed',
    new Error('broken'),
  );
});

it('finds the proxy of the user or else of the environment, and spares this machine', () => {
  const network = open({ https_proxy: 'http://me:secret@proxy:1', NO_PROXY: 'a.test' });
  const proxies = () => {
    const { options, proxySource } = network.resolveNetworkOptions();
    return [options.proxyEnv, options.sources, proxySource];
  };
  expect(proxies()).toEqual([
    { HTTPS_PROXY: 'http://me:secret@proxy:1', NO_PROXY: `a.test,${loopback}` },
    ['HTTPS_PROXY environment'],
    'environment',
  ]);
  expect(network.describeNetworkSettings().environment).toEqual({
    httpsProxy: 'http://[credentials]@proxy:1',
    noProxy: 'a.test',
  });

  network.setProxySettings({ mode: 'manual', url: 'http://other:2/', noProxy: 'b.test c.test' });
  const url = 'http://other:2';
  expect(proxies()).toEqual([
    { HTTPS_PROXY: url, HTTP_PROXY: url, NO_PROXY: `b.test,c.test,${loopback}` },
    ['manual proxy'],
    'manual',
  ]);
  network.setProxySettings({ mode: 'off', url: 'ignored' });
  expect(proxies()).toEqual([undefined, [], undefined]);
  expect(() => network.setProxySettings({ mode: 'manual', url: ' ' })).toThrow(
    'Enter the proxy URL for manual mode.',
  );
  expect(() => network.setProxySettings({ mode: 'auto' as 'off' })).toThrow(
    'Proxy mode must be environment, manual, or off.',
  );
});

it.each([
  'me:secret@proxy:1',
  'socks5://proxy:1',
  'http://me:100%@proxy:1',
  'http://me:100/secret@proxy:1',
  'http://pro xy',
])('does without the proxy %j of the environment, and says so', (proxy) => {
  const network = open({ HTTPS_PROXY: proxy });
  network.awsClientNetworkConfig();
  expect(network.networkOptionsSnapshot()).toBeUndefined();
  expect(warnings).toEqual([expect.stringMatching(/HTTPS_PROXY \(.+\): Proxy URL must begin with http/)]);
  expect(warnings[0]).not.toMatch(/secret|100/);
});

it('takes the CA bundle of AWS from the environment, or else from the profile', () => {
  const other = write('other.pem', otherRoot);
  const [one, two] = ['one', 'two'].map((name) => write(`${name}.pem`, root));
  const AWS_CONFIG_FILE = write(
    'config',
    `[default]\nca_bundle=${bundle}\n[profile one]\nca_bundle=${one}\n[profile two]\nca_bundle=${two}`,
  );
  const bundleOf = (network: NetworkSettings, profileName?: string) => {
    const { caBundlePath, caBundleSource, options } = network.resolveNetworkOptions({ profileName });
    expect(options.sources).toEqual([caBundleSource]);
    return caBundlePath;
  };
  const network = open({ AWS_CONFIG_FILE });
  expect(bundleOf(network)).toBe(bundle);
  expect(bundleOf(open({ AWS_CONFIG_FILE, AWS_PROFILE: 'two' }))).toBe(two);
  network.setActiveNetworkProfile(' one ');
  expect([bundleOf(network), bundleOf(network, 'two')]).toEqual([one, two]);
  expect(bundleOf(open({ AWS_CONFIG_FILE, AWS_CA_BUNDLE: other }), 'one')).toBe(other);

  // A compatible server has nothing to do with any of them.
  expect(
    open({ AWS_CONFIG_FILE, AWS_CA_BUNDLE: other }).networkOptionsSnapshot({ endpoint }),
  ).toBeUndefined();
});

it('applies to an endpoint what is set for it, and goes on without what has vanished', () => {
  const network = open();
  network.setEndpointTlsSettings({
    endpoint,
    caBundlePath: bundle,
    allowSelfSigned: true,
    acknowledgeInsecure: true,
  });
  expect(network.networkOptionsSnapshot({ endpoint: 'https://MINIO.test' })).toEqual({
    sources: ['connection CA bundle', 'allow self-signed (insecure)'],
    scopeHost: 'minio.test',
    extraCa: [root],
    allowSelfSigned: true,
  });

  rmSync(bundle);
  const problem = `Custom CA bundle for minio.test: The CA bundle file was not found: ${bundle}`;
  expect(network.resolveNetworkOptions({ endpoint })).toMatchObject({
    problems: [problem],
    caBundlePath: bundle,
    caBundleSource: 'connection',
    options: { sources: ['allow self-signed (insecure)'] },
  });
  expect(network.describeNetworkSettings().endpoints).toMatchObject([
    {
      endpoint,
      caBundlePath: bundle,
      allowSelfSigned: true,
      caError: `The CA bundle file was not found: ${bundle}`,
    },
  ]);
  for (const target of [{ endpoint }, { endpoint }, { endpoint: 'minio' }, { endpoint }])
    network.awsClientNetworkConfig(target);
  expect(warnings).toEqual(
    [problem, 'Endpoint must be a valid absolute URL', problem].map(
      (text) => `[connectionNetworkSettings] ${text}`,
    ),
  );
});

it('keeps one handler for each key until something changes', () => {
  const env = { AWS_CA_BUNDLE: bundle };
  const network = open(env);
  const handler = () => network.cachedAwsRequestHandler('sso', {}, { requestTimeout: 30_000 });
  const first = handler();
  expect([first, handler()]).toEqual([expect.anything(), first]);
  expect(network.cachedAwsRequestHandler('other', {}, {})).not.toBe(first);
  network.setProxySettings({ mode: 'off' });
  expect(handler()).not.toBe(first);
  expect(open().cachedAwsRequestHandler('sso', {}, {})).toBeUndefined();
});

it('tells options apart by their certificates, without showing what they hold', () => {
  const fingerprint = (pem: string) =>
    networkOptionsFingerprint({
      sources: [],
      extraCa: [pem],
      scopeHost: 'minio.test',
      proxyEnv: { HTTPS_PROXY: 'http://me:secret@proxy:1', NO_PROXY: 'a.test' },
    });
  expect(fingerprint(root)).toMatch(
    /^ca:1:[\da-f]{64}\|scope:minio\.test\|insecure:0\|proxy:http:\/\/\[credentials\]@proxy:1\|noproxy:a\.test$/,
  );
  expect(fingerprint(root)).not.toBe(fingerprint(root.replace('A', 'B')));
  expect(networkOptionsFingerprint({ sources: [], scopeHost: 'minio.test' })).toBe('default');
});
