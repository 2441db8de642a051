import { EventEmitter } from 'node:events';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { requests } from '@corvane/bridge/api.ts';
import type { Client } from '@corvane/bridge/declare.ts';
import type { Dialogs, Frame, Shell } from '@corvane/shell';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { createLogFile } from '@corvane/shell/storage/logFile.ts';
import { makeReady } from '../../packages/main/app/features.ts';
import { clientOf } from '../../packages/main/testing/testClient.ts';
import { storesIn, TestKeyring } from '../../packages/main/testing/testStores.ts';

export type Api = Client<typeof requests>;
type Answers = Pick<Dialogs, 'showMessageBox' | 'showOpenDialog' | 'showSaveDialog'>;

/** Starts the whole program without a window, and answers what its window would have. Its user answers the dialogs. */
export async function startProgram(home: string, dialogs: Answers): Promise<Api> {
  const userDataFolder = join(home, 'data');
  mkdirSync(userDataFolder, { recursive: true });
  const registry = new RequestRegistry();
  const frame = {} as Frame;
  const page = { mainFrame: frame, isLoading: false, send() {} };
  const window = { page, isDestroyed: false, isVisible: true };
  const shell = {
    ...storesIn(userDataFolder),
    ...{ name: 'Corvane', version: '1.0.0', packaged: false, args: [], userDataFolder },
    app: new EventEmitter(),
    requests: registry,
    dialogs,
    system: { openPath: async () => {} },
    notify: async () => {},
    tray: Object.assign(new EventEmitter(), { isShown: false, show() {}, remove() {} }),
    secureStorage: new TestKeyring(),
    log: createLogFile(join(userDataFolder, 'logs')),
  } as unknown as Shell;
  const mainWindow = { get: () => window } as unknown as Parameters<typeof makeReady>[1];
  await makeReady(shell, mainWindow, {} as Parameters<typeof makeReady>[2]);
  return clientOf(registry, requests, page as never, frame);
}
