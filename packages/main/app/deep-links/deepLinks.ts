import { deepLinkOpened } from '@corvane/bridge/app/deepLinks.ts';
import { findCorvaneDeepLink } from '@corvane/bridge/app/linkAddress.ts';
import { push } from '../../requests/bridge.ts';
import type { MainWindow } from '../mainWindow.ts';

/** Brings the links that the program is started with to its window. The latest one waits while that is not there. */
export class DeepLinks {
  readonly #mainWindow: Pick<MainWindow, 'get' | 'isLoaded' | 'onLoaded'>;
  #waiting: string | undefined;

  constructor(mainWindow: Pick<MainWindow, 'get' | 'isLoaded' | 'onLoaded'>) {
    this.#mainWindow = mainWindow;
    mainWindow.onLoaded = () => this.#deliver();
  }

  /** Takes the link among the arguments of a launch, if there is one. */
  take(args: readonly string[]): void {
    this.#waiting = findCorvaneDeepLink(args) ?? this.#waiting;
    if (this.#mainWindow.isLoaded) this.#deliver();
  }

  #deliver(): void {
    if (this.#waiting === undefined) return;
    push(this.#mainWindow.get()?.page, deepLinkOpened, this.#waiting);
    this.#waiting = undefined;
  }
}
