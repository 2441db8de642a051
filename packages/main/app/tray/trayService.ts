import type { GlobalSyncProgress } from '@corvane/bridge/folder-sync/events.ts';
import type { Notify, Tray } from '@corvane/shell';
import type { SyncStatusListener } from '../../folder-sync/index.ts';

export interface TrayServiceOptions {
  tray: Pick<Tray, 'show' | 'remove' | 'isShown' | 'on'>;
  notify: Notify;
  showMainWindow(): void;
  quit(): void;
}

/** Keeps the program's icon beside the clock while folders sync by themselves: with it the program needs no window. */
export class TrayService implements SyncStatusListener {
  readonly #options: TrayServiceOptions;
  #hasAutoSync = false;
  #progress = '';
  #waiting = '';
  #hasToldOfHiding = false;
  /** Hears that the icon has disappeared, for whatever reason. */
  onGone: (() => void) | undefined;

  constructor(options: TrayServiceOptions) {
    this.#options = options;
    options.tray.on('changed', (isShown) => {
      if (!isShown) this.onGone?.();
    });
  }

  /** Whether the user finds the program without its window. */
  get isShown(): boolean {
    return this.#options.tray.isShown;
  }

  setHasAutoSyncProfiles(has: boolean): void {
    if (has === this.#hasAutoSync) return;
    this.#hasAutoSync = has;
    this.#hasToldOfHiding = false;
    if (has) this.#show();
    else this.#options.tray.remove();
  }

  showSyncProgress(progress: GlobalSyncProgress | null): void {
    const left = progress ? progress.totalFiles - progress.completedFiles : 0;
    const status = left > 0 ? `Syncing ${left} ${left === 1 ? 'file' : 'files'}…` : '';
    if (status === this.#progress) return;
    this.#progress = status;
    if (this.#hasAutoSync) this.#show();
  }

  showWaiting(waiting: string): void {
    if (waiting === this.#waiting) return;
    this.#waiting = waiting;
    if (this.#hasAutoSync) this.#show();
  }

  /** Tells the user, the first time that the window is gone, that the program is not. */
  notifyHiddenToTray(): void {
    if (this.#hasToldOfHiding) return;
    this.#hasToldOfHiding = true;
    void this.#options.notify({
      title: 'Corvane is still running',
      body: 'Auto-sync continues in the background. Click the menu bar icon to reopen.',
      isSilent: true,
      onClick: this.#options.showMainWindow,
    });
  }

  #show(): void {
    const { tray, showMainWindow, quit } = this.#options;
    const status = [this.#progress, this.#waiting].filter(Boolean).join(' · ');
    tray.show({
      tooltip: status ? `Corvane — ${status}` : 'Corvane',
      menu: [
        [{ label: 'Show Corvane', onClick: showMainWindow }],
        [{ label: status || 'Idle' }],
        [{ label: 'Quit Corvane', onClick: quit }],
      ],
      onClick: showMainWindow,
    });
  }
}
