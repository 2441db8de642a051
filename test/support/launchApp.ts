import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
// Declares the page's `api` for the scripts that journeys run in it.
import type {} from '@corvane/bridge/page/bridge.ts';
import { type BrowserContext, chromium, type Page } from 'playwright-core';
import { answerDialogs, type DialogAnswer } from './dialogAnswers.ts';

const root = join(import.meta.dirname, '..', '..');
/** How long a busy machine may take to start the program, and the program to quit. */
const limits = { start: 60_000, end: 20_000 };

export interface LaunchOptions {
  /** What starts the program, such as an installed copy. Its sources unless given. */
  program?: string;
  /** The program's data; the same folder again is a restart. A fresh one, removed at the end, unless given. */
  userDataDir?: string;
  env?: NodeJS.ProcessEnv;
  /** Further launch arguments. */
  args?: string[];
  /** Lets things slide and fade as most users see them. A click can miss what is only about to move. */
  motion?: boolean;
  /** What the user answers to the message boxes and choosers, in the order in which they open. */
  dialogs?: DialogAnswer[];
}

export interface RunningApp {
  /** The main window. */
  page: Page;
  /** All windows of the program: `context.pages()`, `context.waitForEvent('page')`. */
  context: BrowserContext;
  /** The main process, with all that it has printed so far. */
  main: ChildProcess & { output(): string };
  userDataDir: string;
  /** Quits as a user does and settles when every process has ended. */
  close(): Promise<void>;
  [Symbol.asyncDispose](): Promise<void>;
}

/** Starts the real program with a browser that needs no screen, and answers once its window has loaded. */
export async function launchApp(options: LaunchOptions = {}): Promise<RunningApp> {
  const userDataDir = options.userDataDir ?? mkdtempSync(join(tmpdir(), 'corvane-test-'));
  const profileFolder = join(userDataDir, 'browser');
  rmSync(portFileOf(profileFolder), { force: true });
  const main = startMain(userDataDir, options);
  const ended = once(main, 'exit');

  const close = async () => {
    main.kill('SIGTERM');
    const late = setTimeout(() => main.kill('SIGKILL'), limits.end);
    await ended;
    clearTimeout(late);
    if (!options.userDataDir) rmSync(userDataDir, { recursive: true, force: true, maxRetries: 3 });
    if (main.signalCode) throw new Error(`The program did not quit by itself.\n${main.output()}`);
  };

  try {
    const context = await Promise.race([connect(profileFolder), ended.then(() => undefined)]);
    if (!context) throw new Error('The program ended before its window opened.');
    answerDialogs(context, options.dialogs ?? []);
    return { page: await mainPage(context), context, main, userDataDir, close, [Symbol.asyncDispose]: close };
  } catch (error) {
    main.kill('SIGKILL');
    throw new Error(`The program did not start.\n${main.output()}`, { cause: error });
  }
}

/** Closes the window of a program that goes on. The returned function answers the window that it opens next. */
export async function closeWindow({
  page,
  context,
  userDataDir,
}: RunningApp): Promise<() => Promise<Pick<RunningApp, 'page' | 'context'>>> {
  const profileFolder = join(userDataDir, 'browser');
  const ended = new Promise((resolve) => context.browser()!.once('disconnected', resolve));
  await page.close({ runBeforeUnload: true });
  await ended;
  rmSync(portFileOf(profileFolder), { force: true });
  return async () => {
    const next = await connect(profileFolder);
    return { context: next, page: await mainPage(next) };
  };
}

function startMain(
  userDataDir: string,
  { program, env, args = [], motion }: LaunchOptions,
): RunningApp['main'] {
  const sources = program
    ? []
    : [`--import=${import.meta.resolve('./localhostNames.ts')}`, join(root, 'packages', 'main', 'index.ts')];
  const flags = ['--headless=new', '--screen-info={1600x1000}', '--remote-debugging-port=0'];
  if (!motion) flags.push('--force-prefers-reduced-motion');
  const child = spawn(program ?? process.execPath, [...sources, `--user-data-dir=${userDataDir}`, ...args], {
    env: {
      ...process.env,
      NODE_COMPILE_CACHE: join(root, 'node_modules', '.cache', 'compile'),
      CORVANE_BROWSER_FLAGS: flags.join(' '),
      ...env,
    },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  let output = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding('utf8').on('data', (text: string) => {
      output += text;
    });
  }
  return Object.assign(child, { output: () => output });
}

/** The browser writes down here on which port it can be watched. */
const portFileOf = (profileFolder: string) => join(profileFolder, 'DevToolsActivePort');

/** Looks at the windows of a running browser. A page that has crashed is seen again only by looking anew. */
export async function connect(profileFolder: string): Promise<BrowserContext> {
  const portFile = portFileOf(profileFolder);
  await appears(portFile);
  const [port, path] = readFileSync(portFile, 'utf8').split('\n');
  const browser = await chromium.connectOverCDP(`ws://127.0.0.1:${port}${path}`, { noDefaults: true });
  return browser.contexts()[0]!;
}

async function appears(file: string): Promise<void> {
  const complete = () => existsSync(file) && readFileSync(file, 'utf8').includes('\n');
  const deadline = Date.now() + limits.start;
  while (!complete()) {
    if (Date.now() > deadline) throw new Error('The browser did not start.');
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
}

/** The first window is the main one; it opens empty and loads the interface then. */
export async function mainPage(context: BrowserContext): Promise<Page> {
  const page = context.pages()[0] ?? (await context.waitForEvent('page', { timeout: limits.start }));
  // Without a listener the closing question would be answered here and not by the program.
  page.on('dialog', () => {});
  await page.waitForURL('https://corvane.localhost/', { timeout: limits.start });
  return page;
}
