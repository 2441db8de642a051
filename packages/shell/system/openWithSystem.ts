import { access } from 'node:fs/promises';
import { posix, win32 } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type RunProgram, runProgram } from './runProgram.ts';

/** Opens things in the programs that the user's system has for them. A failure rejects with a sentence. */
export interface SystemOpener {
  /** Opens an absolute address. Which schemes are allowed is the caller's decision. */
  openExternal(url: string): Promise<void>;
  /** Opens the file or folder with this absolute path. */
  openPath(path: string): Promise<void>;
  /** Shows what has this absolute path in its folder, selected where the system can do that. */
  showItemInFolder(path: string): Promise<void>;
}

interface SystemOpenerOptions {
  platform?: NodeJS.Platform;
  run?: RunProgram;
}

export function createSystemOpener(options: SystemOpenerOptions = {}): SystemOpener {
  const { platform = process.platform, run = runProgram } = options;
  const opener = (openers[platform] ?? linux)(run);
  const paths = platform === 'win32' ? win32 : posix;
  const existing = async (path: string) => {
    if (!paths.isAbsolute(path)) throw new Error(`"${path}" is not an absolute path.`);
    await access(path).catch((cause) => {
      throw new Error(`"${path}" does not exist or cannot be reached.`, { cause });
    });
    // Resolved, it is no option either: on Windows "/select" counts as absolute.
    return paths.resolve(path);
  };
  return {
    async openExternal(url) {
      if (!URL.canParse(url)) throw new Error('The address to open is not an absolute URL.');
      // Some schemes keep blanks and quotation marks, which could end the argument on a Windows command line.
      await opener.openExternal(new URL(url).href.replace(/[ "]/g, encodeURIComponent));
    },
    openPath: async (path) => opener.openPath(await existing(path)),
    showItemInFolder: async (path) => opener.showItemInFolder(await existing(path)),
  };
}

const macOS = (run: RunProgram): SystemOpener => ({
  openExternal: (url) => run('open', [url]),
  openPath: (path) => run('open', [path]),
  showItemInFolder: (path) => run('open', ['-R', path]),
});

/** No shell takes part here, and the full program paths keep a namesake in the working folder out of it. */
function windows(run: RunProgram): SystemOpener {
  const system = process.env.SystemRoot ?? 'C:\\Windows';
  // Explorer wants quotation marks around the path only, which no Windows path contains, and always exits with 1.
  const explorer = (argument: string) =>
    run(`${system}\\explorer.exe`, [argument], { verbatim: true, anyExitCode: true });
  return {
    openExternal: (url) => run(`${system}\\System32\\rundll32.exe`, ['url.dll,FileProtocolHandler', url]),
    openPath: (path) => explorer(`"${path}"`),
    showItemInFolder: (path) => explorer(`/select,"${path}"`),
  };
}

const linux = (run: RunProgram): SystemOpener => ({
  openExternal: (url) => run('xdg-open', [url]),
  openPath: (path) => run('xdg-open', [path]),
  async showItemInFolder(path) {
    const fileManager = 'org.freedesktop.FileManager1';
    // A comma would begin the list's next element.
    const items = `array:string:${pathToFileURL(path).href.replaceAll(',', '%2C')}`;
    const address = [`--dest=${fileManager}`, '/org/freedesktop/FileManager1', `${fileManager}.ShowItems`];
    await run('dbus-send', ['--session', '--print-reply', ...address, items, 'string:']).catch(() =>
      run('xdg-open', [posix.dirname(path)]),
    );
  },
});

const openers: Partial<Record<NodeJS.Platform, (run: RunProgram) => SystemOpener>> = {
  darwin: macOS,
  win32: windows,
};
