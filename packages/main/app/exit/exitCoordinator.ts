import type { LeftWork } from '@corvane/bridge/connections/leftWork.ts';
import type { App, Dialogs, PreventableEvent, ShellWindow } from '@corvane/shell';
import {
  type BackgroundWork,
  findLastingWork,
  type LeftWorks,
  type RunningWork,
} from '../../connections/index.ts';
import { closeAnyway, type ExitCause, exitWarning, unfinishedWorks } from './exitWarning.ts';

export interface ExitCoordinatorOptions {
  app: Pick<App, 'on' | 'quit'>;
  dialogs: Pick<Dialogs, 'showMessageBox'>;
  work: Pick<BackgroundWork, 'describeWork' | 'suspend'>;
  /** What waits in other accounts. */
  leftWorks: Pick<LeftWorks, 'known' | 'look'>;
  /** Leads the user to the account whose work waits. */
  returnTo(work: LeftWork): void;
  mainWindow: {
    get(): ShellWindow | null;
    onClose: ((event: PreventableEvent) => void) | undefined;
    showMainWindow(): void;
  };
  /** The program's icon: while the user sees it, the program goes on without its window. */
  tray: {
    readonly isShown: boolean;
    onGone: (() => void) | undefined;
    notifyHiddenToTray(): void;
  };
}

/**
 * Ends the program in order. While something runs the user is asked first, once, however the program is to end; then
 * everything is stopped so that it can go on at the next start. A window that leaves the program running stops nothing.
 */
export class ExitCoordinator {
  readonly #options: ExitCoordinatorOptions;
  #state: 'running' | 'asking' | 'stopping' | 'stopped' = 'running';

  constructor(options: ExitCoordinatorOptions) {
    this.#options = options;
  }

  /** Holds back each end of the program from now on until nothing runs any more. */
  install(): void {
    const { app, mainWindow, tray } = this.#options;
    mainWindow.onClose = (event) => {
      const cause = tray.isShown ? 'hide' : 'window';
      // A window that takes nothing along may go at once; unless it is hidden, the end of the program follows it.
      const isFree =
        this.#state === 'running' &&
        this.#endingWith(cause).length === 0 &&
        (cause === 'hide' || unfinishedWorks(this.#options.leftWorks.known).length === 0);
      if (isFree && cause === 'hide') tray.notifyHiddenToTray();
      if (isFree || this.#state === 'stopped') return;
      event.preventDefault();
      void this.#ask(cause);
    };
    app.on('all-windows-closed', () => {
      if (!tray.isShown) void app.quit();
    });
    // Without window and icon the user could not find the program any more.
    tray.onGone = () => {
      if (this.#state === 'running' && !mainWindow.get()) mainWindow.showMainWindow();
    };
    app.on('before-quit', (event) => {
      if (this.#state === 'stopped') return;
      event.preventDefault();
      void (event.bySignal ? this.#stop() : this.#ask('quit'));
    });
  }

  /** What the window's closing would break off, or lose. */
  #endingWith(cause: ExitCause): RunningWork[] {
    const running = this.#options.work.describeWork();
    return cause === 'hide' ? running.filter(({ isInWindow }) => isInWindow) : running;
  }

  async #ask(cause: ExitCause): Promise<void> {
    if (this.#state !== 'running') return;
    this.#state = 'asking';
    // What runs is recorded. When nobody can be asked, ending loses less than a program that cannot be ended.
    const isAgreed = await this.#isAgreed(cause).catch((error) => {
      console.warn('[Index] close-warning dialog failed:', error);
      return true;
    });
    const { mainWindow, tray } = this.#options;
    if (isAgreed && cause !== 'hide') return await this.#stop();
    // A signal may have ended the program meanwhile.
    if (this.#state !== 'asking') return;
    this.#state = 'running';
    if (isAgreed) {
      tray.notifyHiddenToTray();
      await mainWindow.get()?.destroy();
    } else if (!mainWindow.get() && !tray.isShown) mainWindow.showMainWindow();
  }

  async #isAgreed(cause: ExitCause): Promise<boolean> {
    const { dialogs, mainWindow, leftWorks, returnTo } = this.#options;
    const running = await findLastingWork(() => this.#endingWith(cause));
    const works = cause === 'hide' ? [] : unfinishedWorks(await leftWorks.look());
    if (running.length + works.length === 0) return true;
    const window = mainWindow.get();
    const parent = window?.isVisible ? window : null;
    const { response } = await dialogs.showMessageBox({ parent, ...exitWarning(running, cause, works) });
    const chosen = works[response - closeAnyway - 1];
    if (chosen) returnTo(chosen);
    return response === closeAnyway;
  }

  async #stop(): Promise<void> {
    if (this.#state === 'stopping' || this.#state === 'stopped') return;
    this.#state = 'stopping';
    await this.#options.work.suspend();
    this.#state = 'stopped';
    await this.#options.app.quit();
  }
}
