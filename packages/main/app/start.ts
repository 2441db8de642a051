import { setImmediate as nextTurn } from 'node:timers/promises';
import type { Shell } from '@corvane/shell';
import { DeepLinks } from './deep-links/deepLinks.ts';
import { installCrashGuard } from './diagnostics/crashGuard.ts';
import { lockInstanceWithRoom } from './fullDisk.ts';
import { type Interface, MainWindow } from './mainWindow.ts';
import { makeConsoleSafe } from './safeConsole.ts';
import { writeClipboardText } from './writeClipboardText.ts';

/** Starts the program, or hands this launch over to the instance that already runs. */
export async function start(shell: Shell, ui: Interface): Promise<void> {
  const { app, log, windows } = shell;
  const endWith = (error: Error) => {
    console.error(error.message);
    return app.exit(1);
  };
  makeConsoleSafe(log);
  const crashGuard = installCrashGuard({
    app,
    windows,
    log,
    dialog: shell.dialogs,
    copyText: (text) => writeClipboardText(shell.clipboard, text),
    onFatal: ({ message }) => log.error(`[App] Fatal error captured: ${message}`),
  });
  if (!(await lockInstanceWithRoom(shell).catch(endWith))) app.exit(0);

  // The features take as long to load as the browser to start, and keep this process busy: the browser is started
  // first. The interface waits for them, not the window.
  const ready = nextTurn()
    .then(() => import('./features.ts'))
    .then(({ makeReady }) => makeReady(shell, mainWindow, crashGuard));
  const mainWindow = new MainWindow(shell, ui, ready);
  const links = new DeepLinks(mainWindow);
  links.take(shell.args);
  app.on('second-launch', (args) => {
    mainWindow.showMainWindow();
    links.take(args);
  });
  windows.on('failed', (error, window) => {
    if (window === mainWindow.get()) endWith(error);
  });
  mainWindow.createWindow();
  mainWindow.get()?.once('loaded', async () => {
    const { openLinksHere } = await import('./deep-links/openLinksHere.ts');
    await openLinksHere(shell);
  });
  await ready;
}
