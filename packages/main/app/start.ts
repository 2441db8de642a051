import type { Shell } from '@corvane/shell';
import { fixPath } from '../code-runner/index.ts';
import { emptySession, hardenDefaultTrustStore, SessionOperationBarrier } from '../connections/index.ts';
import { createWorkbench, installGlobalMutationGuard } from '../workbench/index.ts';
import { registerFeatures } from './features.ts';
import { installTrustedIpcGuard } from './ipcSecurity.ts';
import { type Interface, MainWindow } from './mainWindow.ts';
import { makeConsoleSafe } from './safeConsole.ts';

/** Starts the program, or hands this launch over to the instance that already runs. */
export async function start(shell: Shell, ui: Interface): Promise<void> {
  const { app, log, requests, windows } = shell;
  const endWith = (error: Error) => {
    console.error(error.message);
    return app.exit(1);
  };
  if (!(await app.lockInstance().catch(endWith))) app.exit(0);
  const trustStore = hardenDefaultTrustStore();
  makeConsoleSafe(log);
  fixPath();
  logTrustStore(log, trustStore);

  const mainWindow = new MainWindow(shell, ui);
  const session = emptySession();
  const barrier = new SessionOperationBarrier();
  const workbench = createWorkbench(shell);
  // A guard covers what is registered after it, and the first one installed is the first to judge a request.
  installTrustedIpcGuard(requests, mainWindow.get);
  barrier.install(requests);
  installGlobalMutationGuard(requests, { ...workbench, getProfileName: () => session.currentProfileName });

  app.on('second-launch', () => mainWindow.show());
  windows.on('failed', (error, window) => {
    if (window === mainWindow.get()) endWith(error);
  });
  mainWindow.create();
  registerFeatures({ shell, mainWindow, session, barrier, workbench });
}

function logTrustStore(
  log: Shell['log'],
  { removed, supported }: ReturnType<typeof hardenDefaultTrustStore>,
): void {
  if (removed.length > 0) {
    log.info(`[TLS] Removed distrusted root CAs from the default trust store: ${removed.join(', ')}`);
  } else if (!supported) {
    log.warn(
      "[TLS] This runtime cannot replace its default CA list; relying on the runtime's own distrust of compromised roots.",
    );
  }
}
