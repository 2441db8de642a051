import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { App } from './app.ts';
import type { BrowserProgram } from './browser/browser.ts';
import { Dialogs } from './dialogs/dialogs.ts';
import { tellSafely } from './events.ts';
import { RequestRegistry } from './requests/registry.ts';
import { createLogFile, type LogFile } from './storage/logFile.ts';
import { RecordFile } from './storage/recordFile.ts';
import { createSecureStorage, type SecureStorage } from './storage/secureStorage.ts';
import { openSettingsStore, type SettingsStore } from './storage/settingsStore.ts';
import { createNotifier, type Notify } from './system/notify.ts';
import { createSystemOpener, type SystemOpener } from './system/openWithSystem.ts';
import { Tray } from './tray/tray.ts';
import { Appearance } from './windows/appearance.ts';
import { Clipboard } from './windows/clipboard.ts';
import { Windows } from './windows/windows.ts';

export interface ShellOptions {
  /** The program's name, as the system shows it. */
  name: string;
  version: string;
  /** An installed program, as opposed to one that runs from its sources. */
  packaged: boolean;
  /** The launch arguments, without the program itself. */
  args: readonly string[];
  userDataFolder: string;
  /** Where the shell's built scripts lie: `door.js` and `dialogs/`. */
  buildFolder: string;
  /** The file with the program's icon in its small sizes. */
  icon: string;
  browser: { program: BrowserProgram; flags: readonly string[]; hasDeveloperTools: boolean };
}

/** What the system gives to the program: windows and requests, dialogs, stores, secrets, clipboard, tray. */
export interface Shell
  extends Pick<ShellOptions, 'name' | 'version' | 'packaged' | 'args' | 'userDataFolder'> {
  readonly app: App;
  readonly windows: Windows;
  /** Answers the main window's requests. */
  readonly requests: RequestRegistry;
  readonly dialogs: Dialogs;
  readonly clipboard: Clipboard;
  readonly system: SystemOpener;
  readonly notify: Notify;
  readonly tray: Tray;
  readonly secureStorage: SecureStorage;
  readonly log: LogFile;
  /** Opens the settings store of that name, one JSON file in the user-data folder. */
  settings<Values extends Record<string, unknown>>(
    name: string,
    defaults?: Partial<Values>,
  ): SettingsStore<Values>;
  /** Opens the records of that name, a file of lines in the user-data folder. Open each name once only. */
  records<Row extends { id: string }>(name: string): RecordFile<Row>;
}

/** Makes the shell ready. No window opens and no lock is taken yet. */
export function createShell(options: ShellOptions): Shell {
  const { name, version, packaged, args, userDataFolder, buildFolder, icon, browser } = options;
  const windows = new Windows({
    program: browser.program,
    profileFolder: join(userDataFolder, 'browser'),
    browserFlags: browser.flags,
    hasDeveloperTools: browser.hasDeveloperTools,
    door: readFileSync(join(buildFolder, 'door.js'), 'utf8'),
    appearance: new Appearance(userDataFolder),
  });
  const app = new App({ windows, args, userDataFolder });
  const recordFiles: { flush(): void }[] = [];
  app.on('last-moment', () => {
    for (const file of recordFiles) tellSafely(() => file.flush());
  });
  return {
    name,
    version,
    packaged,
    args,
    userDataFolder,
    app,
    windows,
    requests: new RequestRegistry(),
    dialogs: new Dialogs(windows, join(buildFolder, 'dialogs')),
    clipboard: new Clipboard(windows),
    system: createSystemOpener(),
    notify: createNotifier({ name }),
    tray: new Tray({ name, icon }),
    secureStorage: createSecureStorage({ service: name, account: 'secrets', isReady: () => true }),
    log: createLogFile(join(userDataFolder, 'logs')),
    settings: (store, defaults) => openSettingsStore(userDataFolder, store, defaults ? { defaults } : {}),
    records<Row extends { id: string }>(file: string) {
      const records = new RecordFile<Row>(join(userDataFolder, `${file}.ndjson`));
      recordFiles.push(records);
      return records;
    },
  };
}
