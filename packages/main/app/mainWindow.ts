import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  type GoneProcess,
  type PreventableEvent,
  type Shell,
  type ShellWindow,
  serveFolder,
  serveFrom,
} from '@corvane/shell';
import { buildCrashPageDataUrl, interfaceAddress } from './crashPage.ts';
import { openExternalSafely } from './externalLinks.ts';

export interface Interface {
  /** Where the built interface and the bridge script lie. */
  buildFolder: string;
  /** The address of the development server that serves the interface instead, if one runs. */
  devServer?: string | undefined;
}

/** Stands behind the message that the program could not be made ready. */
const emptyPage = {
  status: 200,
  headers: { 'content-type': 'text/html' },
  body: Buffer.from('<!doctype html><meta name="color-scheme" content="light dark"><title>Corvane</title>'),
};

/** The program's one main window. It may be closed and opened again while the program runs. */
export class MainWindow {
  readonly #shell: Shell;
  readonly #interface: Interface;
  readonly #ready: Promise<void>;
  #current: ShellWindow | null = null;
  #hasCrashed = false;
  /** Hears that the user closes the window, and may hold that back. */
  onClose: ((event: PreventableEvent) => void) | undefined;
  /** Hears each time that the window has loaded its interface. */
  onLoaded: (() => void) | undefined;

  /** The window shows its interface once `ready` has settled: from then on every request is answered. */
  constructor(shell: Shell, ui: Interface, ready: Promise<void>) {
    this.#shell = shell;
    this.#interface = ui;
    this.#ready = ready;
  }

  /** The window as it stands now, or null; ask again at each use. */
  readonly get = (): ShellWindow | null => this.#current;

  /** Whether the interface is there to hear of events, and stays. */
  get isLoaded(): boolean {
    return this.#current !== null && !this.#current.page.isLoading && !this.#hasCrashed;
  }

  /** Opens the window. */
  createWindow(): void {
    const { buildFolder, devServer } = this.#interface;
    const serve = devServer ? serveFrom(devServer) : serveFolder(join(buildFolder, 'renderer'));
    const window = this.#shell.windows.open({
      title: this.#shell.name,
      width: 1200,
      height: 800,
      content: (url) =>
        this.#ready.then(
          () => serve(url),
          () => emptyPage,
        ),
      requests: this.#shell.requests,
      bridge: readFileSync(join(buildFolder, 'bridge.js'), 'utf8'),
    });
    this.#current = window;
    this.#hasCrashed = false;
    window.on('leave', (address) => {
      // Only the crash page leads back to the interface.
      if (address === interfaceAddress) {
        this.#hasCrashed = false;
        void window.load('/');
      } else void openExternalSafely(this.#shell.system, address);
    });
    window.on('loaded', () => {
      if (this.isLoaded) this.onLoaded?.();
    });
    window.on('close', (event) => this.onClose?.(event));
    window.on('crashed', (details) => void this.#showCrashPage(window, details));
    window.on('unresponsive', () => console.warn('[Index] Renderer became unresponsive'));
    window.on('closed', () => {
      this.#current = null;
    });
  }

  async #showCrashPage(window: ShellWindow, details: GoneProcess): Promise<void> {
    console.error('[Index] Renderer process gone:', details);
    this.#hasCrashed = true;
    if (window.isDestroyed) return;
    try {
      await window.load(buildCrashPageDataUrl(details.reason, this.#shell.version));
    } catch (error) {
      console.error('[Index] Failed to load crash page:', error);
    }
  }

  /** Brings the window to the front, or opens it again when it was closed. */
  showMainWindow(): void {
    if (this.#current) void this.#current.show();
    else this.createWindow();
  }
}
