import { EventEmitter } from 'node:events';
import { type PreventableEvent, preventableEvent, tellSafely } from './events.ts';
import { acquireInstanceLock } from './system/instanceLock.ts';
import type { Windows } from './windows/windows.ts';

interface AppOptions {
  windows: Windows;
  args: readonly string[];
  userDataFolder: string;
}

interface QuitEvent extends PreventableEvent {
  /** The system or a terminal ends the program: nobody is there to answer a question. */
  readonly bySignal: boolean;
}

interface AppEvents {
  /** The program was started again while it runs; these are the second start's arguments and folder. */
  'second-launch': [args: string[], folder: string];
  /** The program is about to quit, before any window closes; a listener may hold it back. */
  'before-quit': [event: QuitEvent];
  /** The very last moment, for what must be done at once; nothing is awaited any more. */
  'last-moment': [];
  /** Without a listener the program quits. */
  'all-windows-closed': [];
}

/** The running program: how it is started again, and how it ends. */
export class App extends EventEmitter<AppEvents> {
  readonly #options: AppOptions;
  readonly #windows: Windows;
  #quitting = false;

  constructor(options: AppOptions) {
    super();
    this.#options = options;
    const { windows } = options;
    this.#windows = windows;
    windows.on('all-closed', () => {
      if (!this.#quitting && !this.emit('all-windows-closed')) void this.quit();
    });
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
      process.on(signal, () => void this.quit({ bySignal: true }));
    process.on('exit', () => windows.kill());
  }

  /**
   * Makes this the one running instance for its user-data folder. When there is one already, that one is told
   * of this launch, and the answer is false.
   */
  async lockInstance(): Promise<boolean> {
    const { userDataFolder, args } = this.#options;
    const lock = await acquireInstanceLock(userDataFolder, {
      args: [...args],
      cwd: process.cwd(),
      onSecondLaunch: (...launch) => this.emit('second-launch', ...launch),
    });
    return lock.first;
  }

  /** Asks the program to quit: listeners and windows may hold it back. */
  async quit({ bySignal = false } = {}): Promise<void> {
    if (this.#quitting) return;
    this.#quitting = true;
    const event = Object.assign(preventableEvent(), { bySignal });
    tellSafely(() => this.emit('before-quit', event));
    if (event.defaultPrevented || !this.#windows.all.every((window) => window.mayClose())) {
      this.#quitting = false;
      return;
    }
    tellSafely(() => this.emit('last-moment'));
    await this.#windows.end();
    this.exit(0);
  }

  /** Ends the process at once, with its windows. */
  exit(code: number): never {
    try {
      process.exit(code);
    } catch (error) {
      console.error(error);
    } finally {
      // Something failed that was to be done at the very end; a second call asks for nothing any more.
      process.exit(code);
    }
  }
}
