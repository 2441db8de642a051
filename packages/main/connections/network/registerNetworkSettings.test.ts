import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { rootCertificates } from 'node:tls';
import type { RequestEvent, Shell } from '@corvane/shell';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { openSettingsStore } from '@corvane/shell/storage/settingsStore.ts';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { NetworkSettings } from './networkSettings.ts';
import { registerNetworkSettings } from './registerNetworkSettings.ts';

const endpoint = 'https://minio.test';
let folder: string;
let bundle: string;
/** What the user chooses in the file dialog. */
let chosen: string | undefined;
let ask: (name: string, input?: unknown) => Promise<unknown>;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'network-requests-'));
  bundle = join(folder, 'ca.pem');
  writeFileSync(bundle, rootCertificates[0]!);
  const settings: Shell['settings'] = (name, defaults = {}) => openSettingsStore(folder, name, { defaults });
  const requests = new RequestRegistry();
  registerNetworkSettings(requests, {
    network: new NetworkSettings({ settings }, { AWS_CA_BUNDLE: '/aws.pem' }),
    dialogs: {
      showOpenDialog: async () => (chosen ? { canceled: false, paths: [chosen] } : { canceled: true }),
    },
    getMainWindow: () => null,
  });
  ask = (name, input) => requests.answer({ channel: `networkSettings:${name}` } as RequestEvent, input);
});
afterEach(() => rmSync(folder, { recursive: true }));

it('saves, shows and removes the settings', async () => {
  const caSummary = { certificateCount: 1 };
  const settings = { caBundlePath: bundle, allowSelfSigned: true, updatedAt: expect.any(String) };
  expect(
    await ask('setEndpointTls', {
      endpoint,
      caBundlePath: bundle,
      allowSelfSigned: true,
      acknowledgeInsecure: true,
    }),
  ).toMatchObject({ success: true, key: endpoint, settings, caSummary });
  const proxy = { mode: 'manual', url: 'http://proxy:8080' };
  expect(await ask('setProxy', { ...proxy, noProxy: null })).toEqual({ success: true, proxy });
  expect(await ask('get')).toMatchObject({
    success: true,
    settings: {
      endpoints: [{ endpoint, ...settings, caSummary }],
      proxy,
      environment: { awsCaBundle: '/aws.pem' },
    },
  });
  expect(await ask('removeEndpointTls', { endpoint })).toEqual({ success: true });
  expect(await ask('get')).toMatchObject({ settings: { endpoints: [] } });
});

it('shows what a chosen or named file holds', async () => {
  const summary = { certificateCount: 1, warnings: [] };
  chosen = bundle;
  expect(await ask('pickCaBundle')).toMatchObject({ success: true, path: bundle, summary });
  expect(await ask('inspectCaBundle', { path: bundle })).toMatchObject({ success: true, summary });
  chosen = folder;
  const error = 'The CA bundle path is not a regular file.';
  expect(await ask('pickCaBundle')).toEqual({ success: false, path: folder, error });
  chosen = undefined;
  expect(await ask('pickCaBundle')).toEqual({ success: false, canceled: true });
});

it.each([
  ['setEndpointTls', undefined, 'Invalid settings'],
  ['setEndpointTls', { endpoint, caBundlePath: 'a'.repeat(4097) }, 'Invalid CA bundle path'],
  ['setEndpointTls', { endpoint, allowSelfSigned: 'yes' }, 'Invalid self-signed flag'],
  ['setEndpointTls', {}, 'Endpoint must be a valid absolute URL'],
  ['removeEndpointTls', null, 'Endpoint must be a valid absolute URL'],
  ['setProxy', [], 'Invalid proxy settings'],
  ['setProxy', { mode: 'manual', url: 8080 }, 'Invalid proxy URL'],
  ['setProxy', { mode: 'manual', noProxy: 'a'.repeat(8193) }, 'Invalid NO_PROXY list'],
  ['setProxy', {}, 'Proxy mode must be environment, manual, or off.'],
  ['inspectCaBundle', { path: 'ca.pem' }, 'Use an absolute path for the CA bundle.'],
  ['inspectCaBundle', undefined, 'Use an absolute path for the CA bundle.'],
])('%s refuses %j', async (name, input, error) => {
  expect(await ask(name, input)).toEqual({ success: false, error });
});
