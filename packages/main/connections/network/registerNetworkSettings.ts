import { networkSettingsRequests } from '@corvane/bridge/connections/networkSettings.ts';
import type { Shell, ShellWindow } from '@corvane/shell';
import { answer } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { loadCaBundleFile } from './caBundle.ts';
import { isAbsolutePath } from './endpointTls.ts';
import type { NetworkSettings } from './networkSettings.ts';

interface NetworkSettingsRequestsOptions {
  network: NetworkSettings;
  dialogs: Pick<Shell['dialogs'], 'showOpenDialog'>;
  getMainWindow: () => ShellWindow | null;
}

/** Answers the requests of the dialog for certificates and proxies. Each failure is a reply. */
export function registerNetworkSettings(
  requests: Shell['requests'],
  { network, dialogs, getMainWindow }: NetworkSettingsRequestsOptions,
): void {
  registerHandlers(
    requests,
    networkSettingsRequests,
  )({
    networkSettingsGet: () =>
      answer('Unable to read network settings', () => ({ settings: network.describeNetworkSettings() })),

    networkSettingsSetEndpointTls: (input) =>
      answer('Unable to save TLS settings', () => {
        if (!isRecord(input)) throw new Error('Invalid settings');
        const { endpoint, caBundlePath, allowSelfSigned, acknowledgeInsecure } = input;
        checkText(caBundlePath, 4096, 'Invalid CA bundle path');
        if (isGiven(allowSelfSigned) && typeof allowSelfSigned !== 'boolean') {
          throw new Error('Invalid self-signed flag');
        }
        return network.setEndpointTlsSettings({
          endpoint: String(endpoint ?? ''),
          caBundlePath,
          allowSelfSigned,
          acknowledgeInsecure,
        });
      }),

    networkSettingsRemoveEndpointTls: (input) =>
      answer('Unable to remove TLS settings', () => {
        network.removeEndpointTlsSettings(input?.endpoint);
        return {};
      }),

    networkSettingsSetProxy: (input) =>
      answer('Unable to save proxy settings', () => {
        if (!isRecord(input)) throw new Error('Invalid proxy settings');
        const { mode, url, noProxy } = input;
        checkText(url, 2048, 'Invalid proxy URL');
        checkText(noProxy, 8192, 'Invalid NO_PROXY list');
        return { proxy: network.setProxySettings({ mode, url, noProxy }) };
      }),

    async networkSettingsPickCaBundle() {
      const picked = await answer('Invalid CA bundle', () =>
        dialogs.showOpenDialog({
          parent: getMainWindow(),
          title: 'Choose a CA certificate bundle (PEM)',
          select: 'file',
          filters: [
            { name: 'PEM certificates', extensions: ['pem', 'crt', 'cer', 'ca-bundle'] },
            { name: 'All files', extensions: ['*'] },
          ],
        }),
      );
      if (!picked.success) return picked;
      const path = picked.canceled ? undefined : picked.paths[0];
      if (!path) return { success: false, canceled: true };
      const loaded = await answer('Invalid CA bundle', () => ({ summary: loadCaBundleFile(path).summary }));
      return { path, ...loaded };
    },

    networkSettingsInspectCaBundle: (input) =>
      answer('Invalid CA bundle', () => {
        const path: unknown = input?.path;
        if (typeof path !== 'string' || path.length > 4096 || !isAbsolutePath(path)) {
          throw new Error('Use an absolute path for the CA bundle.');
        }
        return { summary: loadCaBundleFile(path).summary };
      }),
  });
}

function checkText(value: unknown, maxLength: number, refusal: string): void {
  if (isGiven(value) && (typeof value !== 'string' || value.length > maxLength)) throw new Error(refusal);
}

function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null;
}
