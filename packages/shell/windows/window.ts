import { EventEmitter, once } from 'node:events';
import type { Protocol } from 'devtools-protocol';
import type { Browser, SessionListener } from '../browser/browser.ts';
import { type PreventableEvent, preventableEvent, tellSafely } from '../events.ts';
import { noRequests, type RequestRegistry } from '../requests/registry.ts';
import type { Scheme } from './appearance.ts';
import type { Content } from './content.ts';
import { type Area, fitOnScreen } from './fitOnScreen.ts';
import type { PageNotice } from './messages.ts';
import { type GoneProcess, Page, pageOrigin } from './page.ts';

export interface WindowOptions {
  /** Shown until the page has set its own. */
  title: string;
  width: number;
  /** Without one the window stays small, in a corner, until `reveal` says how high it is to be. */
  height?: number | undefined;
  /** What the page may load. */
  content: Content;
  /** The first address: a path of the content, or a `data:` address. */
  address?: string;
  /** Answers the page's requests; without one the page can ask for nothing. */
  requests?: RequestRegistry;
  /** The source of the script `corvaneBridge`, whose `start` gets the page's door before the page's own scripts run. */
  bridge?: string;
  /** The window belongs to this one, lies over it and takes its input until it is closed. */
  parent?: ShellWindow | undefined;
  /** Keep the page's storage in memory, apart from all other windows. */
  private?: boolean | undefined;
  /** Whether the page's scripts run; they do unless told otherwise. */
  scripts?: boolean;
}

interface WindowEvents {
  /** The user closes the window; a listener may hold it back. */
  close: [event: PreventableEvent];
  closed: [];
  /** A page has finished loading. */
  loaded: [];
  /** The page's process has ended; the window still stands and can load another page. */
  crashed: [details: GoneProcess];
  unresponsive: [];
  responsive: [];
  focus: [];
  /** The page has chosen the light or the dark colours. */
  scheme: [scheme: Scheme];
  /** The page wanted to open this address, in place of itself or in a new window, and was not let. */
  leave: [url: string];
}

const heartbeat = { every: 5_000, patience: 10_000 };

/** A window of the program. Its methods settle when done and do nothing once the window is gone. */
export class ShellWindow extends EventEmitter<WindowEvents> implements SessionListener {
  readonly page: Page;
  readonly #options: WindowOptions;
  #browser: Browser | undefined;
  /** The windows that lie over this one. */
  readonly #covers = new Set<ShellWindow>();
  #visible = true;
  #forced = false;
  #unresponsive = false;
  #watch: ReturnType<typeof setInterval> | undefined;
  /** Settles when the window stands; its methods wait for it. */
  readonly #standing = Promise.withResolvers<void>();

  constructor(options: WindowOptions, doorScript: string) {
    super();
    this.#options = options;
    this.#standing.promise.catch(() => {});
    this.page = new Page(
      {
        requests: options.requests ?? noRequests,
        content: options.content,
        script: doorScript,
        scripts: options.scripts ?? true,
      },
      {
        onNotice: (notice) => this.#hear(notice),
        onLoaded: () => {
          this.page.cover(this.#covers.size > 0);
          this.emit('loaded');
        },
        onCrashed: (details) => this.emit('crashed', details),
        onClosing: () => this.#closing(),
      },
    );
    options.parent?.cover(this);
  }

  get isDestroyed(): boolean {
    return this.page.isDestroyed;
  }

  /** False while the window is hidden or minimised. */
  get isVisible(): boolean {
    return this.#visible && !this.isDestroyed;
  }

  /** Loads a path of the window's content, or a `data:` address. */
  async load(address: string): Promise<void> {
    await this.#standing.promise;
    await this.page.load(address.startsWith('data:') ? address : new URL(address, pageOrigin).href);
  }

  /** Shows the window and brings it to the front. */
  async show(): Promise<void> {
    await this.#act(async () => {
      // One that is maximised would become small.
      const isMinimized = (await this.bounds())?.windowState === 'minimized';
      if (isMinimized) await this.#setBounds({ windowState: 'normal' });
    });
    this.#visible = true;
    await this.focus();
  }

  /** Takes the window off the screen; it can be shown again. */
  async hide(): Promise<void> {
    this.#visible = false;
    await this.#act(() => this.#setBounds({ windowState: 'minimized' }));
  }

  /** Brings the window to the front and gives it the keyboard. */
  async focus(): Promise<void> {
    await this.#act(() => this.page.session?.send('Page.bringToFront'));
  }

  /** Closes the window as the user does: a listener of `close` may hold it back. */
  async close(): Promise<void> {
    // A page that closes at once breaks off its own answer.
    await this.#act(() => this.page.session?.send('Page.close').catch(() => {}));
  }

  /** Closes the window without asking, and settles when it is gone. */
  async destroy(): Promise<void> {
    if (this.isDestroyed) return;
    this.#forced = true;
    this.#options.parent?.uncover(this);
    const closed = once(this, 'closed');
    await this.#act(() => this.#closeTarget());
    await closed;
  }

  /** Called by the shell: places the window, makes its page safe and loads it. */
  async open(browser: Browser, session: Parameters<Page['open']>[0]): Promise<void> {
    this.#browser = browser;
    const { height } = this.#options;
    await Promise.all([this.page.open(session), height && this.#place(height)]);
    this.#standing.resolve();
    this.#watch = setInterval(() => void this.#checkPulse(), heartbeat.every);
    this.#watch.unref();
    await this.load(this.#options.address ?? '/');
  }

  /** Gives the input meant for this window to one that lies over it, until that one is closed. */
  cover(window: ShellWindow): void {
    this.#covers.add(window);
    // The browser could ignore the input itself, but then the window would not tell either that it has the focus.
    this.page.cover(true);
    window.once('closed', () => {
      this.uncover(window);
      void this.focus();
    });
  }

  /** Takes input again, unless another window still lies over this one. */
  uncover(window: ShellWindow): void {
    this.#covers.delete(window);
    this.page.cover(this.#covers.size > 0);
  }

  /** Called by the shell when the window could not be opened. */
  fail(error: Error): void {
    this.#standing.reject(error);
    // The window may stand on the screen all the same, with a page that did not load.
    this.#closeTarget()?.catch(() => {});
    this.onGone();
  }

  onNotice(notice: Parameters<Page['take']>[0]): void {
    this.page.take(notice);
  }

  onGone(): void {
    if (this.isDestroyed) return;
    clearInterval(this.#watch);
    this.page.gone();
    this.emit('closed');
  }

  /** Asks the listeners of `close` whether the window may go. */
  mayClose(): boolean {
    if (this.#forced) return true;
    const event = preventableEvent();
    tellSafely(() => this.emit('close', event));
    return !event.defaultPrevented;
  }

  #hear(notice: PageNotice): void {
    if (notice.kind === 'focus') this.#focused();
    else if (notice.kind === 'visible') this.#visible = notice.visible;
    else if (notice.kind === 'scheme') this.emit('scheme', notice.scheme);
    else if (notice.kind === 'leave') this.emit('leave', notice.url);
    else if (notice.kind === 'edit') void this.#act(() => this.page.edit(notice.command));
    else if (notice.kind === 'reload') void this.#act(() => this.page.reload());
  }

  /** The user wants to close the window; one that is covered stays, like what covers it. */
  #closing(): boolean {
    if (this.#covers.size === 0 || this.#forced) return this.mayClose();
    this.#focused();
    return false;
  }

  #focused(): void {
    const cover = [...this.#covers].at(-1);
    if (cover) void cover.focus();
    else this.emit('focus');
  }

  /** Brings a window that was opened without a height to its place. */
  async reveal(height: number): Promise<void> {
    await this.#act(() => this.#place(height));
  }

  /** Over the middle of its parent or, if it was small, of the screen; else where the system puts it, as a whole. */
  async #place(height: number): Promise<void> {
    const { width, parent } = this.#options;
    const over = (await parent?.bounds()) ?? (this.#options.height ? undefined : await this.#screen());
    if (over)
      return this.#setBounds({
        width,
        height,
        left: Math.round((over.left ?? 0) + ((over.width ?? width) - width) / 2),
        top: Math.round((over.top ?? 0) + ((over.height ?? height) - height) / 3),
      });
    const opened = await this.bounds();
    // The browser opens a window as the last one of its kind was left.
    if (opened?.windowState === 'maximized' && !parent) return;
    await this.#setBounds(fitOnScreen({ ...opened, width, height }, await this.#screen()));
  }

  /** The part of its screen that the window may take. */
  async #screen(): Promise<Area | undefined> {
    const expression = `(({ availLeft: left, availTop: top, availWidth: width, availHeight: height }) =>
      ({ left, top, width, height }))(screen)`;
    const reply = await this.page.session?.send('Runtime.evaluate', { expression, returnByValue: true });
    return reply?.result.value;
  }

  /** Where the window stands on the screen, or nothing once it is gone. */
  async bounds(): Promise<Protocol.Browser.Bounds | undefined> {
    return (await this.#find())?.bounds;
  }

  async #setBounds(bounds: Protocol.Browser.Bounds): Promise<void> {
    const found = await this.#find();
    if (found) await this.#browser?.send('Browser.setWindowBounds', { windowId: found.windowId, bounds });
  }

  /** The browser's own window around the page. */
  async #find(): Promise<Protocol.Browser.GetWindowForTargetResponse | undefined> {
    const targetId = this.page.session?.targetId;
    return targetId ? this.#browser?.send('Browser.getWindowForTarget', { targetId }) : undefined;
  }

  /** Closes the window whatever its page says, also while that still answers an earlier close. */
  #closeTarget(): Promise<unknown> | undefined {
    const targetId = this.page.session?.targetId;
    return targetId ? this.#browser?.send('Target.closeTarget', { targetId }) : undefined;
  }

  /** Does something with the standing window; one that is gone or goes meanwhile is no failure. */
  async #act(action: () => Promise<unknown> | undefined): Promise<void> {
    try {
      await this.#standing.promise;
      await action();
    } catch (error) {
      if (!this.isDestroyed) throw error;
    }
  }

  async #checkPulse(): Promise<void> {
    const beat = this.page.session?.send('Runtime.evaluate', { expression: '0' });
    if (!beat || this.#unresponsive) return;
    const late = setTimeout(() => {
      // Of the beats that a busy page keeps waiting, the first one tells.
      if (this.#unresponsive) return;
      this.#unresponsive = true;
      this.emit('unresponsive');
    }, heartbeat.patience);
    await beat.catch(() => {});
    clearTimeout(late);
    if (!this.#unresponsive) return;
    this.#unresponsive = false;
    this.emit('responsive');
  }
}
