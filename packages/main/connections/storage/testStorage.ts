import { credentialStorageRequests } from '@corvane/bridge/connections/savedCredentials.ts';
import type { Shell } from '@corvane/shell';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { openSettingsStore } from '@corvane/shell/storage/settingsStore.ts';
import { registerCredentialStorageIPCHandlers } from './registerCredentialStorage.ts';
import { SavedConnections } from './savedConnections.ts';

/** For tests: secure storage whose keyring can be locked, opened by the user, or changed for another one. */
export class TestKeyring {
  key = 'key';
  isOpen = true;
  #answer = () => {};
  #answered = new Promise<void>((resolve) => {
    this.#answer = resolve;
  });

  open() {
    this.isOpen = true;
    this.#answer();
  }

  status = () =>
    this.isOpen
      ? { available: true, persistence: 'os-protected' as const, backend: 'test' }
      : { available: false, persistence: 'session-only' as const, backend: 'unavailable', reason: 'Locked.' };
  encrypt = (text: string) => {
    if (!this.isOpen) throw new Error('Locked.');
    return Buffer.from(`${this.key}:${Buffer.from(text).toString('hex')}`);
  };
  decrypt = (bytes: Buffer) => {
    const [key, text = ''] = String(bytes).split(':');
    if (!this.isOpen || key !== this.key) throw new Error('Locked, or another key.');
    return Buffer.from(text, 'hex').toString();
  };
  unlock = async () => {
    if (!this.isOpen) await this.#answered;
    return this.isOpen;
  };
}

/** For tests: a start of the program, as far as it keeps connections. */
export function startStorage(
  folder: string,
  secureStorage: Shell['secureStorage'],
  env: NodeJS.ProcessEnv = {},
) {
  const forgotten: string[] = [];
  const shell = {
    userDataFolder: folder,
    requests: new RequestRegistry(),
    secureStorage,
    settings: <Values extends Record<string, unknown>>(name: string, defaults: Partial<Values> = {}) =>
      openSettingsStore<Values>(folder, name, { defaults }),
  };
  const cli = {
    clearCliSessionIdentity: (profile: string) => void forgotten.push(profile),
    clearAllCliSessionIdentities: () => void forgotten.push('*'),
  };
  const saved = new SavedConnections({ shell, cli });
  registerCredentialStorageIPCHandlers(shell, saved, env);
  const ask = (name: keyof typeof credentialStorageRequests, input?: unknown): Promise<unknown> => {
    const { channel } = credentialStorageRequests[name];
    return shell.requests.answer({ channel, page: {} as never, frame: null }, input);
  };
  return { saved, ask, forgotten };
}
