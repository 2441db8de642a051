import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createShell } from '@corvane/shell';
import { findBrowser } from '@corvane/shell/browser/findBrowser.ts';
import { appDataFolder, givenDataFolder } from '@corvane/shell/folders.ts';
import { start } from './app/start.ts';

const root = join(import.meta.dirname, '..', '..');
const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')) as { version: string };
const args = process.argv.slice(2);
const name = 'Corvane';

await start(
  createShell({
    name,
    version,
    packaged: false,
    args,
    userDataFolder: givenDataFolder(args) ?? join(appDataFolder(), name),
    buildFolder: join(root, 'build'),
    browser: {
      program: findBrowser,
      flags: (process.env.CORVANE_BROWSER_FLAGS ?? '').split(' ').filter(Boolean),
    },
  }),
  { buildFolder: join(root, 'build'), devServer: process.env.CORVANE_DEV_SERVER },
);
