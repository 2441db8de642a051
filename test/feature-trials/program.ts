/*
 * Runs the features of the program in a plain Node process, on a hand-made shell instead of a
 * window. startProgram builds the data folder, the stores and an event emitter that plays the app,
 * hands them to makeReady and returns a client on the same registry that the shell carries. Ending
 * goes through the emitter: SIGTERM becomes before-quit, and quit sends last-moment and then
 * exits.
 */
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

/**
 * Starts the whole program without a window, and answers what its window would have. Its user answers the dialogs. SIGTERM ends it
 * in order, and the process with it.
 */
export async function startProgram(home: string, dialogs: Answers): Promise<Api> {
  const userDataFolder = join(home, 'data');
  mkdirSync(userDataFolder, { recursive: true });
  const registry = new RequestRegistry();
  const frame = {} as Frame;
  const page = { mainFrame: frame, isLoading: false, send() {} };
  const window = { page, isDestroyed: false, isVisible: true };
  const app = Object.assign(new EventEmitter(), {
    // The emitter calls its listeners synchronously, so the records are flushed before
    // process.exit, which waits for no pending work.
    quit() {
      app.emit('last-moment');
      process.exit();
    },
  });
  // With a listener, Node no longer ends the process on SIGTERM by itself; it goes on until quit
  // or another exit is called.
  process.on('SIGTERM', () => app.emit('before-quit', { bySignal: true, preventDefault() {} }));
  const { settings, records } = storesIn(userDataFolder);
  const shell = {
    settings,
    // Each file that is asked for adds its own flush to last-moment, so quit flushes it as well.
    records(name: string) {
      const file = records(name);
      app.on('last-moment', () => file.flush());
      return file;
    },
    ...{ name: 'Corvane', version: '1.0.0', packaged: false, args: [], userDataFolder },
    app,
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
