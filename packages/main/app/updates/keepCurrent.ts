import type { Shell, ShellWindow } from '@corvane/shell';
import { givenDataFolder } from '@corvane/shell/folders.ts';
import type { NetworkSettings } from '../../connections/index.ts';
import { push } from '../../requests/bridge.ts';
import type { InstalledCopy } from './installedCopy.ts';
import { ReleaseFeed } from './releaseFeed.ts';
import { Updater } from './updater.ts';
import { UpdateSchedule } from './updateSchedule.ts';

export interface KeepCurrentOptions {
  shell: Pick<Shell, 'app' | 'args' | 'log' | 'version' | 'windows'>;
  network: Pick<NetworkSettings, 'networkOptionsSnapshot'>;
  getMainWindow(): ShellWindow | null;
}

/** The program has ended by then, in milliseconds, unless the user has called that off. */
const longestEnd = 60_000;

/** Looks for updates from the moment when the window stands, and installs them when the program ends. */
export function keepCurrent(copy: InstalledCopy, { shell, network, getMainWindow }: KeepCurrentOptions) {
  const { app, args, log, version, windows } = shell;
  const platform = `${process.platform}-${process.arch}`;
  const updater = new Updater({
    version,
    copy,
    feed: new ReleaseFeed({ ...copy.feed, platform, network }),
    log,
    tell: (event, payload) => push(getMainWindow()?.page, event, payload),
  });
  const schedule = new UpdateSchedule({ check: () => updater.check({ isAsked: false }), log });

  let hasStarted = false;
  const start = () => {
    hasStarted = true;
    copy
      .removeOthers()
      .catch((error) => log.error('[AutoUpdater] Earlier versions could not be removed:', error));
    schedule.start();
  };
  const watch = (window: ShellWindow) => {
    window.on('focus', () => hasStarted && schedule.onFocus());
    window.on('loaded', () => {
      if (window !== getMainWindow()) return;
      if (hasStarted) updater.tellIfReady();
      else start();
    });
  };
  for (const window of windows.all) watch(window);
  windows.on('opened', watch);

  let restartAskedAt = Number.NEGATIVE_INFINITY;
  app.on('last-moment', () => {
    try {
      copy.installUpdate();
    } catch (error) {
      log.error('[AutoUpdater] The update could not be installed:', error);
    }
    const dataFolder = givenDataFolder(args);
    if (performance.now() - restartAskedAt < longestEnd)
      copy.startAgain(dataFolder ? [`--user-data-dir=${dataFolder}`] : []);
  });

  return {
    check: () => void updater.check({ isAsked: true }),
    /** Ends the program and starts the update. Fails, and leaves everything as it is, when it cannot be installed. */
    install() {
      if (!updater.isReady) throw new Error('no update has been downloaded yet.');
      copy.installUpdate();
      restartAskedAt = performance.now();
      // The window gets its answer first.
      setImmediate(() => void app.quit());
    },
  };
}
