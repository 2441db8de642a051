import { execFile } from 'node:child_process';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, isAbsolute, join } from 'node:path';
import { promisify } from 'node:util';

/** A program that opens links. */
export interface LinkHandler {
  name: string;
  schemes: readonly string[];
  /** What starts it; the link comes as the last argument. */
  command: readonly [program: string, ...args: string[]];
  userDataFolder: string;
}

/** A file that tells the system of the handler, and the command by which it takes that up. */
interface Registration {
  file: string;
  encoding: 'utf8' | 'utf16le';
  content: string;
  command: [program: string, args: string[]];
}

interface Surroundings {
  platform?: NodeJS.Platform;
  env?: NodeJS.ProcessEnv;
  run?(program: string, args: string[]): Promise<unknown>;
}

/**
 * Has the system open the user's links of these schemes with this program, in place of any other. When it does so already, that
 * takes a look at a file. On macOS only an installed program can open links.
 */
export async function handleLinks(
  handler: LinkHandler,
  { platform = process.platform, env = process.env, run = promisify(execFile) }: Surroundings = {},
): Promise<void> {
  const registration = registrations[platform]?.(handler, env);
  if (!registration) return;
  const { file, encoding, content, command } = registration;
  if ((await readFile(file, encoding).catch(() => undefined)) === content) return;
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, content, encoding);
  try {
    await run(...command);
  } catch (error) {
    // The next start retries.
    await rm(file, { force: true });
    throw error;
  }
}

const registrations: Partial<
  Record<NodeJS.Platform, (handler: LinkHandler, env: NodeJS.ProcessEnv) => Registration>
> = { linux: desktopEntry, win32: registryFile };

/** A desktop entry that stands in no menu. With `TryExec` it counts as absent once the program is gone. */
function desktopEntry({ name, schemes, command }: LinkHandler, env: NodeJS.ProcessEnv): Registration {
  const { XDG_DATA_HOME: given = '' } = env;
  const dataFolder = isAbsolute(given) ? given : join(homedir(), '.local', 'share');
  const entry = `${name.toLowerCase()}-links.desktop`;
  const types = schemes.map((scheme) => `x-scheme-handler/${scheme}`);
  const lines = [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${name}`,
    `TryExec=${escaped(command[0])}`,
    `Exec=${command.map(quoted).join(' ')} %u`,
    `MimeType=${types.join(';')};`,
    'NoDisplay=true',
  ];
  return {
    file: join(dataFolder, 'applications', entry),
    encoding: 'utf8',
    content: `${lines.join('\n')}\n`,
    // Changes the user's list of default programs for these types alone.
    command: ['xdg-mime', ['default', entry, ...types]],
  };
}

const escaped = (text: string) => text.replaceAll('\\', '\\\\');

/** An argument as an entry's command line has it. What needs no quotation marks gets none, as not every opener reads them. */
function quoted(argument: string): string {
  const text = argument.replaceAll('%', '%%');
  const isPlain = !/[\s"'\\><~|&;$*?#()`]/.test(text);
  return isPlain ? text : escaped(`"${text.replace(/["`$\\]/g, '\\$&')}"`);
}

function registryFile(
  { name, schemes, command, userDataFolder }: LinkHandler,
  { SystemRoot = 'C:\\Windows' }: NodeJS.ProcessEnv,
): Registration {
  const file = join(userDataFolder, 'links.reg');
  const text = (value: string) => `"${value.replace(/["\\]/g, '\\$&')}"`;
  const commandLine = [...command, '%1'].map((argument) => `"${argument}"`).join(' ');
  const lines = schemes.flatMap((scheme) => {
    const key = `HKEY_CURRENT_USER\\Software\\Classes\\${scheme}`;
    return [
      `[${key}]`,
      `@=${text(`URL:${name}`)}`,
      '"URL Protocol"=""',
      `[${key}\\shell\\open\\command]`,
      `@=${text(commandLine)}`,
    ];
  });
  return {
    file,
    encoding: 'utf16le',
    content: ['\ufeffWindows Registry Editor Version 5.00', ...lines, ''].join('\r\n'),
    command: [`${SystemRoot}\\System32\\reg.exe`, ['import', file]],
  };
}
