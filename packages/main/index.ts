import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setFlagsFromString } from 'node:v8';
import { createShell } from '@corvane/shell';
import { findBrowser } from '@corvane/shell/browser/findBrowser.ts';
import { appDataFolder } from '@corvane/shell/folders.ts';
import { start } from './app/start.ts';
import { userDataFolder } from './app/userDataFolder.ts';
import { buildFolder } from './buildFolder.ts';
import { resourcesFolder } from './resourcesFolder.ts';

const { CORVANE_BROWSER_FLAGS = '', CORVANE_DEV_SERVER, CORVANE_PACKAGED } = process.env;
const root = join(import.meta.dirname, '..', '..');
const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')) as { version: string };
const name = 'Corvane';
const args = process.argv.slice(2);
/** An installer's launcher says so. */
const packaged = CORVANE_PACKAGED === '1';

// What waits for a drive that does not answer holds a thread each. With the usual four of them no file could be read any more.
process.env.UV_THREADPOOL_SIZE ??= '32';

// Any program of the user could otherwise open the debugger of this process, and read all keys.
process.on('SIGUSR1', () => {});

// Otherwise the youngest objects get ever more room while a long listing is kept. With 200,000 objects that is 60 MB
// more, and no faster.
setFlagsFromString('--semi-space-growth-factor=1');

await start(
  createShell({
    name,
    version,
    packaged,
    args,
    userDataFolder: userDataFolder({ name, packaged, args, appData: appDataFolder() }),
    buildFolder,
    icon: join(resourcesFolder, 'logo.ico'),
    browser: {
      program: findBrowser,
      flags: CORVANE_BROWSER_FLAGS.split(' ').filter(Boolean),
      hasDeveloperTools: CORVANE_DEV_SERVER !== undefined,
    },
  }),
  { buildFolder, devServer: CORVANE_DEV_SERVER },
);
