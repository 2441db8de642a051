/*
 * Builds the saved connections over a given folder and keyring, and registers their IPC handlers
 * on a request registry of their own. A test can change the state directly through `saved` or go
 * through `ask`, which takes the same channels as the program's requests; both reach the same
 * object. A second call with the same folder acts as a restart: the files are opened again, while
 * values held only in memory are gone.
 */
import { credentialStorageRequests } from '@corvane/bridge/connections/savedCredentials.ts';
import type { Shell } from '@corvane/shell';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { openSettingsStore } from '@corvane/shell/storage/settingsStore.ts';
import { registerCredentialStorageIPCHandlers } from './registerCredentialStorage.ts';
import { SavedConnections } from './savedConnections.ts';

/** For tests: a start of the program, as far as it keeps connections. */
export function startStorage(
  folder: string,
  secureStorage: Shell['secureStorage'],
  env: NodeJS.ProcessEnv = {},
) {
  // Collects the CLI profiles whose session identity was cleared, in the order of the calls; '*'
  // marks a call that clears them all.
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
