import { EventEmitter } from 'node:events';
import { menuBar } from './menuBar.ts';
import { notificationArea } from './notificationArea.ts';
import { PanelIcon } from './panelIcon.ts';
import { type IconProgram, ScriptIcon } from './scriptIcon.ts';
import type { TrayLink, TrayOptions, TrayView } from './trayView.ts';

interface TrayEvents {
  /** The icon has appeared or disappeared. */
  changed: [isShown: boolean];
}

/** What shows the icon on other systems than Linux. */
const programs: Partial<Record<NodeJS.Platform, (icon: string) => IconProgram>> = {
  darwin: menuBar,
  win32: notificationArea,
};

/** The program's icon beside the clock, or in the menu bar. Not every desktop has a place for it. */
export class Tray extends EventEmitter<TrayEvents> {
  readonly #options: TrayOptions;
  #link: TrayLink | undefined;
  #isShown = false;

  constructor(options: TrayOptions) {
    super();
    this.#options = options;
  }

  /** Whether the user can find the icon. */
  get isShown(): boolean {
    return this.#isShown;
  }

  /** Shows the icon, or what has changed about it. It appears as soon as the desktop has a place for it. */
  show(view: TrayView): void {
    if (this.#link) this.#link.update(view);
    else this.#link = this.#open(view, (isShown) => this.#tell(isShown));
  }

  /** Takes the icon away. */
  remove(): void {
    this.#link?.close();
    this.#link = undefined;
    this.#tell(false);
  }

  #open(view: TrayView, onShown: (isShown: boolean) => void): TrayLink {
    const program = programs[process.platform]?.(this.#options.icon);
    return program ? new ScriptIcon(program, view, onShown) : new PanelIcon(this.#options, view, onShown);
  }

  #tell(isShown: boolean): void {
    if (isShown === this.#isShown) return;
    this.#isShown = isShown;
    this.emit('changed', isShown);
  }
}
