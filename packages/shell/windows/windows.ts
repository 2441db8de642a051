import { EventEmitter } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { Browser, type BrowserProgram, type Session } from '../browser/browser.ts';
import { BrowserEndedError } from '../browser/devToolsPipe.ts';
import type { GoneHelper } from '../browser/goneHelper.ts';
import { watchGpuProcess } from '../browser/gpuProcess.ts';
import { smallAddress, smallDocument } from '../browser/smallWindows.ts';
import { findTemporaryFolder } from '../folders.ts';
import type { Appearance } from './appearance.ts';
import { receiveName, sendName } from './page.ts';
import { ShellWindow, type WindowOptions } from './window.ts';

interface WindowsOptions {
  program: BrowserProgram;
  /** Where the windows keep their pages' storage. */
  profileFolder: string;
  browserFlags: readonly string[];
  /** The source of the script `corvaneDoor`. */
  door: string;
  appearance: Appearance;
  /** Leaves the browser's menu and its tools for developers to the windows. */
  hasDeveloperTools?: boolean;
}

interface WindowsEvents {
  opened: [window: ShellWindow];
  /** A window could not be opened, and is closed. */
  failed: [error: Error, window: ShellWindow];
  'all-closed': [];
  /** A process behind the windows ended by itself; not that of a page, of which its window tells. */
  'process-gone': [process: GoneHelper];
}

/** The program's windows. All but the private ones live in one browser, started with the first of them. */
export class Windows extends EventEmitter<WindowsEvents> {
  readonly #options: WindowsOptions;
  readonly #open = new Set<ShellWindow>();
  readonly #browsers = new Set<Browser>();
  /** The windows of the shared browser, which ends with the last of them. */
  readonly #sharing = new Set<ShellWindow>();
  #shared: Browser | undefined;
  /** Shared windows open one after another: the first starts the browser, the others join it. */
  #turn: Promise<unknown> = Promise.resolve();
  #count = 0;

  constructor(options: WindowsOptions) {
    super();
    this.#options = options;
  }

  /** The windows that stand or are being opened. */
  get all(): ShellWindow[] {
    return [...this.#open];
  }

  /** The colours of every window, as CSS calls them. */
  get colorScheme(): string {
    return this.#options.appearance.colorScheme;
  }

  /** The browser of the open windows, if there is one. */
  get browser(): Browser | undefined {
    return this.#shared;
  }

  /** The program behind the windows and the version of its engine, or nothing while no window is open. */
  async versions(): Promise<{ program: string; engine: string } | undefined> {
    const found = await this.#shared?.send('Browser.getVersion').catch(() => undefined);
    return (
      found && { program: found.product, engine: /Chrome\/([\d.]+)/.exec(found.userAgent)?.[1] ?? 'unknown' }
    );
  }

  /** Opens a window. It can be used at once; one that cannot be opened is reported by `failed` and closed. */
  open(options: WindowOptions): ShellWindow {
    const window = new ShellWindow(options, this.#pageScript(options.bridge));
    this.#open.add(window);
    window.on('scheme', (scheme) => this.#options.appearance.take(scheme));
    window.once('closed', () => {
      this.#open.delete(window);
      if (this.#open.size === 0) this.emit('all-closed');
    });
    this.emit('opened', window);
    this.#launch(window, options).catch((error: Error) => {
      if (window.isDestroyed) return;
      this.emit('failed', error, window);
      window.fail(error);
    });
    return window;
  }

  /** Ends every window and the browsers behind them. */
  async end(): Promise<void> {
    await Promise.all([...this.#browsers].map((browser) => browser.close()));
  }

  /** Ends every browser at once, for the last moment of the process. */
  kill(): void {
    for (const browser of this.#browsers) browser.kill();
  }

  async #launch(window: ShellWindow, options: WindowOptions): Promise<void> {
    const { private: apart } = options;
    if (apart) {
      const profileFolder = mkdtempSync(join(findTemporaryFolder(), 'corvane-window-'));
      const { browser, session } = await this.#start(profileFolder, true, options, window);
      // It need not end with its window by itself, and keeps the window's storage until then.
      window.once('closed', () => void browser.close());
      await window.open(browser, session);
      return;
    }
    const turn = this.#turn.then(() => this.#join(options, window));
    this.#turn = turn.catch(() => {});
    const { browser, session } = await turn;
    await window.open(browser, session);
  }

  /**
   * The document that a window opens with: its title and its background. The part before the question mark is the same
   * for all windows of a size: by that the browser remembers where one stood, and opens the next one there at once.
   * The number behind it tells this window from others that open at the same time.
   */
  #firstAddress({ title, width, height }: WindowOptions): string {
    const style = `html { color-scheme: ${this.colorScheme}; background: light-dark(#eff2f2, #12171a) }`;
    const html = `<title>${title.replaceAll('<', '&lt;')}</title><style>${style}</style>`;
    const size = height ? `${width}x${height}` : smallDocument;
    return `data:text/html,%3C!--${size}?${++this.#count}--%3E${encodeURIComponent(html)}`;
  }

  async #join(options: WindowOptions, window: ShellWindow): Promise<{ browser: Browser; session: Session }> {
    const joined =
      (await this.#joinRunning(options, window)) ??
      (await this.#start(this.#options.profileFolder, false, options, window));
    this.#shared = joined.browser;
    this.#sharing.add(window);
    window.once('closed', () => {
      this.#sharing.delete(window);
      this.#turn = this.#turn.then(() => this.#endUnused());
    });
    return joined;
  }

  /** Nothing when no browser runs, or none any more: it ends with its last window, which may just have closed. */
  async #joinRunning(
    options: WindowOptions,
    window: ShellWindow,
  ): Promise<{ browser: Browser; session: Session } | undefined> {
    const browser = this.#shared;
    const address = options.height ? this.#firstAddress(options) : smallAddress(++this.#count);
    try {
      return browser && { browser, session: await browser.openWindow(address, window) };
    } catch (error) {
      if (error instanceof BrowserEndedError) return undefined;
      throw error;
    }
  }

  /** Another window may have joined since the last one has closed. */
  async #endUnused(): Promise<void> {
    const browser = this.#shared;
    if (this.#sharing.size > 0 || !browser) return;
    this.#shared = undefined;
    await browser.close();
  }

  async #start(
    profileFolder: string,
    temporary: boolean,
    first: WindowOptions,
    window: ShellWindow,
  ): Promise<{ browser: Browser; session: Session }> {
    const address = this.#firstAddress(first);
    const { program, browserFlags } = this.#options;
    const options = { program, profileFolder, flags: browserFlags, temporary };
    for (let triesLeft = 15; ; triesLeft--) {
      try {
        const started = await Browser.start(options, address, window);
        const { browser } = started;
        this.#browsers.add(browser);
        const tell = (gone: GoneHelper) => this.emit('process-gone', gone);
        watchGpuProcess(browser, tell);
        void browser.ended.then((gone) => {
          this.#browsers.delete(browser);
          if (gone) tell(gone);
        });
        return started;
      } catch (error) {
        // The browser of a run that was killed can hold the profile for a moment longer.
        if (!(error instanceof BrowserEndedError) || triesLeft === 0) throw error;
        await sleep(200);
      }
    }
  }

  /** What runs before every document of a page: its door to the main process, handed to the bridge alone. */
  #pageScript(bridge: string | undefined): string {
    const { door, hasDeveloperTools = false } = this.#options;
    return `(() => {
${door}
const door = corvaneDoor.openDoor(${[sendName, receiveName, hasDeveloperTools].map((each) => JSON.stringify(each))});
${bridge ? `${bridge}\ncorvaneBridge.start(door);` : ''}
})();`;
  }
}
