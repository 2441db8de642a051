import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createShell } from '@corvane/shell';
import { findBrowser } from '@corvane/shell/browser/findBrowser.ts';
import { appDataFolder } from '@corvane/shell/folders.ts';
import { letYoungHeapGrow, limitYoungHeap } from './app/limitYoungHeap.ts';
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

// What is loaded now is kept, so that more room for the youngest objects would be of no use.
letYoungHeapGrow(false);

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

limitYoungHeap();
