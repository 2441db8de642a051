import { type ChildProcess, spawn } from 'node:child_process';
import { rmSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import type { Protocol } from 'devtools-protocol';
import { BrowserEndedError, DevToolsPipe, type Notice, type Send } from './devToolsPipe.ts';
import { browserEnvironment, requireScreen } from './environment.ts';
import { browserFlags, prepareProfile } from './flags.ts';
import type { GoneHelper } from './goneHelper.ts';
import { handOver } from './handOver.ts';
import { smallAddresses } from './smallWindows.ts';

/** Finds out which program to run; asked at the first window, so that an absent browser fails no start-up. */
export type BrowserProgram = () => string;

interface BrowserOptions {
  program: BrowserProgram;
  profileFolder: string;
  /** Further flags, which win over the shell's own. */
  flags: readonly string[];
  /** Remove the profile folder when the browser has ended. What else it needs for the moment lies beside that. */
  temporary: boolean;
}

/** One page of the browser, reached over its own session. */
export interface Session {
  readonly targetId: string;
  /** The address that the page opened with. */
  readonly address: string;
  readonly send: Send;
}

export interface SessionListener {
  onNotice(notice: Notice): void;
  /** The page is gone: its window was closed or the browser ended. */
  onGone(): void;
}

/** A running browser process with a profile of its own. It ends with its last window, or with this process. */
export class Browser {
  readonly #options: BrowserOptions;
  readonly #headless: boolean;
  readonly #process: ChildProcess;
  readonly #pipe: DevToolsPipe;
  readonly #listeners = new Map<string, SessionListener>();
  readonly #sessionOfTarget = new Map<string, string>();
  /** Windows that were asked for and have not appeared yet, by the address that they open with. */
  readonly #expected = new Map<string, (targetId: string) => void>();
  #killed = false;
  /** Settles when the process has ended; with how, when nobody wanted it to. */
  readonly ended: Promise<GoneHelper | undefined>;

  private constructor(options: BrowserOptions, firstAddress: string) {
    this.#options = options;
    this.#headless = options.flags.some((flag) => flag.startsWith('--headless'));
    if (!this.#headless) requireScreen();
    prepareProfile(options.profileFolder);
    this.#process = this.#spawn(['--remote-debugging-pipe', `--app=${firstAddress}`], ['pipe', 'pipe']);
    const [, , , commands, notices] = this.#process.stdio as unknown as [
      null,
      null,
      null,
      Writable,
      Readable,
    ];
    this.#pipe = new DevToolsPipe(commands, notices, (notice) => this.#take(notice));
    this.ended = new Promise((resolve) => {
      const end = (gone?: GoneHelper) => {
        resolve(gone);
        this.#end();
      };
      this.#process.once('exit', (code, signal) => {
        if (this.#killed || (code === 0 && !signal)) end();
        else end({ type: 'Browser', reason: signal ?? 'exited', ...(code !== null && { exitCode: code }) });
      });
      this.#process.once('error', () => end());
    });
  }

  /** Starts the browser with its first window and answers both once the window is there. */
  static async start(
    options: BrowserOptions,
    address: string,
    listener: SessionListener,
  ): Promise<{ browser: Browser; session: Session }> {
    const browser = new Browser(options, address);
    const session = browser.#awaitWindow(address, listener);
    await browser.send('Target.setDiscoverTargets', { discover: true });
    // Held back, they do not fail before the window's own page loads.
    await browser.send('Fetch.enable', { patterns: [{ urlPattern: smallAddresses }] });
    // Refuses every permission but this one, for all pages: copying text on a click.
    await browser.send('Browser.grantPermissions', { permissions: ['clipboardSanitizedWrite'] });
    return { browser, session: await session };
  }

  /** Opens a further application window. */
  async openWindow(address: string, listener: SessionListener): Promise<Session> {
    const session = this.#awaitWindow(address, listener);
    if (this.#headless) {
      // Without a screen a second start cannot hand over to the running browser.
      await this.send('Target.createTarget', { url: address, newWindow: true });
    } else {
      // Started again on the same profile, the browser hands over to the running one, which opens the window.
      const command = [this.#options.program(), ...this.#flags(), `--app=${address}`];
      if (!(await handOver(this.#options.profileFolder, command)))
        this.#spawn([`--app=${address}`], []).unref();
    }
    return session;
  }

  /** Opens a page without a window, for the shell's own needs. */
  async openHiddenPage(listener: SessionListener): Promise<Session> {
    const { targetId } = await this.send('Target.createTarget', { url: 'about:blank', hidden: true });
    return this.#attach(targetId, 'about:blank', listener);
  }

  /** Sends a command to the browser itself. */
  readonly send: Send = (method, ...params) => this.#pipe.send(undefined, method, ...params);

  /** Ends the browser, by force when it does not end by itself within two seconds. */
  async close(): Promise<void> {
    this.send('Browser.close').catch(() => {});
    const force = setTimeout(() => this.kill(), 2_000);
    await this.ended;
    clearTimeout(force);
  }

  /** Ends the browser at once. */
  kill(): void {
    this.#killed = true;
    this.#process.kill('SIGKILL');
  }

  #flags(): string[] {
    return [...browserFlags(this.#options.profileFolder), ...this.#options.flags];
  }

  #spawn(flags: string[], pipes: 'pipe'[]): ChildProcess {
    const child = spawn(this.#options.program(), [...this.#flags(), ...flags], {
      env: {
        ...browserEnvironment(),
        ...(this.#options.temporary && { TMPDIR: dirname(this.#options.profileFolder) }),
      },
      stdio: ['ignore', 'ignore', 'ignore', ...pipes],
    });
    child.on('error', () => {});
    return child;
  }

  #awaitWindow(address: string, listener: SessionListener): Promise<Session> {
    const target = new Promise<string>((resolve, reject) => {
      this.#expected.set(address, resolve);
      this.ended.then(() => reject(new BrowserEndedError('The browser ended before its window opened.')));
    });
    const session = target.then((targetId) => this.#attach(targetId, address, listener));
    // Whoever waits for it may have failed on a command before.
    session.catch(() => {});
    return session;
  }

  async #attach(targetId: string, address: string, listener: SessionListener): Promise<Session> {
    const { sessionId } = await this.send('Target.attachToTarget', { targetId, flatten: true });
    this.#listeners.set(sessionId, listener);
    this.#sessionOfTarget.set(targetId, sessionId);
    return { targetId, address, send: (method, ...params) => this.#pipe.send(sessionId, method, ...params) };
  }

  #take(notice: Notice): void {
    if (notice.sessionId) this.#listeners.get(notice.sessionId)?.onNotice(notice);
    else if (notice.method === 'Target.targetCreated') this.#meet(notice.params.targetInfo);
    else if (notice.method === 'Target.targetDestroyed') this.#forget(notice.params.targetId);
    else if (notice.method === 'Target.targetCrashed')
      this.#listenerOf(notice.params.targetId)?.onNotice(notice);
  }

  /** A new page is either a window that was asked for or one that must not be there, and is closed again. */
  #meet({ targetId, type, url }: Protocol.Target.TargetInfo): void {
    if (type !== 'page' || url.startsWith('devtools://')) return;
    const expected = this.#expected.get(url);
    this.#expected.delete(url);
    if (expected) expected(targetId);
    else this.send('Target.closeTarget', { targetId }).catch(() => {});
  }

  #listenerOf(targetId: string): SessionListener | undefined {
    return this.#listeners.get(this.#sessionOfTarget.get(targetId) ?? '');
  }

  #forget(targetId: string): void {
    const sessionId = this.#sessionOfTarget.get(targetId);
    if (!sessionId) return;
    const listener = this.#listeners.get(sessionId);
    this.#listeners.delete(sessionId);
    this.#sessionOfTarget.delete(targetId);
    listener?.onGone();
    this.#pipe.endSession(sessionId);
  }

  #end(): void {
    this.#pipe.close();
    for (const targetId of [...this.#sessionOfTarget.keys()]) this.#forget(targetId);
    if (this.#options.temporary) rmSync(this.#options.profileFolder, { recursive: true, force: true });
  }
}
