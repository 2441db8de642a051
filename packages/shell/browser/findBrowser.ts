import { accessSync, constants, statSync } from 'node:fs';
import { posix, win32 } from 'node:path';

/** The computer to look on: tests hand in one of their own. */
export interface Machine {
  platform: NodeJS.Platform;
  env: NodeJS.ProcessEnv;
}

/**
 * The Chrome, Chromium or Edge that draws the windows: the one that `CORVANE_BROWSER` names, else one from PATH or
 * from a usual place. Throws a sentence for the user when there is none.
 */
export function findBrowser({ platform, env }: Machine = process): string {
  const path = platform === 'win32' ? win32 : posix;
  const folders = (env.PATH ?? env.Path ?? '').split(path.delimiter).filter(path.isAbsolute);
  const onPath = (name: string) => folders.map((folder) => path.join(folder, name));

  const chosen = env.CORVANE_BROWSER;
  if (chosen) {
    const found = (path.isAbsolute(chosen) ? [chosen] : onPath(chosen)).find(isProgram);
    if (found) return found;
    throw new Error(`CORVANE_BROWSER names "${chosen}", which is no program on this computer.`);
  }
  const { names, places, advice } = browsers(platform, env);
  const found = [...names.flatMap(onPath), ...places].find(isProgram);
  if (found) return found;
  throw new Error(`Corvane draws its windows with Chrome, Chromium or Edge, and found none. ${advice}`);
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** A system's names of the browsers on PATH, their usual places, and how to get one there. */
function browsers(platform: NodeJS.Platform, env: NodeJS.ProcessEnv) {
  if (platform === 'win32') {
    const programs = ['Google\\Chrome\\Application\\chrome.exe', 'Chromium\\Application\\chrome.exe'];
    const roots = [env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA].filter(
      (root) => root !== undefined,
    );
    return {
      names: ['chrome.exe', 'msedge.exe'],
      places: [...programs, 'Microsoft\\Edge\\Application\\msedge.exe'].flatMap((program) =>
        roots.map((root) => win32.join(root, program)),
      ),
      advice: 'Install one, for example with "winget install Google.Chrome", and start again.',
    };
  }
  if (platform === 'darwin') {
    const apps = [...(env.HOME ? [`${env.HOME}/Applications`] : []), '/Applications'];
    return {
      names: ['chromium'],
      places: ['Google Chrome', 'Chromium', 'Microsoft Edge'].flatMap((name) =>
        apps.map((folder) => `${folder}/${name}.app/Contents/MacOS/${name}`),
      ),
      advice: 'Install one, for example with "brew install --cask google-chrome", and start again.',
    };
  }
  return {
    names: [
      'google-chrome-stable',
      'google-chrome',
      'chromium',
      'chromium-browser',
      'microsoft-edge-stable',
      'microsoft-edge',
    ],
    places: [
      '/opt/google/chrome/chrome',
      '/usr/bin/chromium',
      '/snap/bin/chromium',
      '/opt/microsoft/msedge/msedge',
    ],
    advice:
      'Install one with your package manager, for example "sudo apt install chromium", and start again.',
  };
}
