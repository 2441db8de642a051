/*
 * Registers a link handler in temporary folders and checks the files written and the commands run.
 * In the first test the real tools take up the entry and open links with it; the others replace
 * `run` by a mock and look at the file alone. `env` leads the tools to `folder`, so the user's own
 * settings stay as they are.
 */
import { execFile } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { beforeEach, expect, test as testAnywhere, vi } from 'vitest';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { handleLinks, type LinkHandler } from './linkHandler.ts';

const test = testAnywhere.skipIf(process.platform === 'win32');
const run = promisify(execFile);

let folder: string;
let env: NodeJS.ProcessEnv;
const entry = () => join(folder, 'data', 'applications', 'corvane-links.desktop');
const handler = (...command: LinkHandler['command']): LinkHandler => ({
  name: 'Corvane',
  schemes: ['first', 'second'],
  command,
  userDataFolder: folder,
});

beforeEach(() => {
  folder = temporaryFolder();
  // The generic desktop keeps xdg-utils from asking a real one, and `DISPLAY` makes them look for
  // a graphical handler. With `false` as the browser, a link that finds no handler fails instead
  // of opening one.
  env = {
    ...process.env,
    XDG_DATA_HOME: join(folder, 'data'),
    XDG_CONFIG_HOME: join(folder, 'config'),
    XDG_CURRENT_DESKTOP: 'X-Generic',
    DISPLAY: ':99',
    BROWSER: 'false',
  };
});

test('the system opens links with the program, and everything else as before', async () => {
  const others = '[Default Applications]\ntext/plain=notes.desktop\n';
  mkdirSync(join(folder, 'config'));
  // The old default for `first` has to give way, while the line for text files has to survive.
  writeFileSync(join(folder, 'config', 'mimeapps.list'), `${others}x-scheme-handler/first=old.desktop\n`);
  const program = join(folder, 'program');
  // Appends its arguments, one on a line, so two opened links leave four lines.
  writeFileSync(program, `#!/bin/sh\nprintf '%s\\n' "$@" >> '${folder}/started'\n`, { mode: 0o755 });

  const registrations = vi.fn((name: string, args: string[]) => run(name, args, { env }));
  for (const _ of ['first start', 'second start'])
    await handleLinks(handler(program, 'start'), { platform: 'linux', env, run: registrations });
  // The second start finds the same content in the entry and returns before it runs anything.
  expect(registrations).toHaveBeenCalledOnce();
  // Holds signs that a shell or the entry's own `%` codes would change if the link were not passed
  // on as one plain argument.
  const link = 'first://bucket/photos?prefix=a+b%2F&c=$(d)';
  await run('xdg-open', [link], { env });
  await run('xdg-open', ['second://open'], { env });
  expect(readFileSync(join(folder, 'started'), 'utf8').split('\n')).toEqual([
    'start',
    link,
    'start',
    'second://open',
    '',
  ]);
  expect(readFileSync(join(folder, 'config', 'mimeapps.list'), 'utf8')).toContain(others);
});

test('a path with blanks and signs stands in the entry as its rules want it', async () => {
  await handleLinks(handler('/my "own" $HOME/50%/node', 'start'), { platform: 'linux', env, run: vi.fn() });
  // Two rounds of escaping: quoting turns `"` into `\"` and `$` into `\$`, then each backslash is
  // doubled for the entry file. `%` becomes `%%`, and `start` needs no quotation marks.
  expect(readFileSync(entry(), 'utf8').split('\n')).toContain(
    'Exec="/my \\\\"own\\\\" \\\\$HOME/50%%/node" start %u',
  );
});

test('what the system did not take up is tried again at the next start', async () => {
  const refuse = () => Promise.reject(new Error('No such program.'));
  await expect(handleLinks(handler('node'), { platform: 'linux', env, run: refuse })).rejects.toThrow();
  const take = vi.fn();
  // The refused registration removed its file, so the content does not match and the command runs
  // again.
  await handleLinks(handler('node'), { platform: 'linux', env, run: take });
  expect(take).toHaveBeenCalledOnce();
  expect(existsSync(entry())).toBe(true);
});

test('Windows gets a file for its registry', async () => {
  const take = vi.fn();
  await handleLinks(handler('C:\\Node\\node.exe', 'start'), { platform: 'win32', env, run: take });
  const file = join(folder, 'links.reg');
  expect(take).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/reg\.exe$/), ['import', file]);
  const lines = readFileSync(file, 'utf16le').split('\r\n');
  // The header and the five lines of the first scheme. The command line is quoted first, then its
  // quotation marks and backslashes are escaped for the registry file.
  expect(lines.slice(0, 6)).toEqual([
    '\ufeffWindows Registry Editor Version 5.00',
    '[HKEY_CURRENT_USER\\Software\\Classes\\first]',
    '@="URL:Corvane"',
    '"URL Protocol"=""',
    '[HKEY_CURRENT_USER\\Software\\Classes\\first\\shell\\open\\command]',
    '@="\\"C:\\\\Node\\\\node.exe\\" \\"start\\" \\"%1\\""',
  ]);
});
