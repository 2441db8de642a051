import {
  describeLeftWork,
  type LeftWork,
  nameOfOwner,
  onlyKinds,
} from '@corvane/bridge/connections/leftWork.ts';
import type { GlobalSyncProgress } from '@corvane/bridge/folder-sync/events.ts';
import type { Notify, Tray } from '@corvane/shell';
import type { SyncStatusListener } from '../../folder-sync/index.ts';

interface TrayServiceOptions {
  tray: Pick<Tray, 'show' | 'remove' | 'isShown' | 'on'>;
  notify: Notify;
  showMainWindow(): void;
  /** Leads the user to the account whose work waits. */
  returnTo(work: LeftWork): void;
  quit(): void;
}

/**
 * Keeps the program's icon beside the clock while folders sync by themselves, or would in another account: with it the program
 * needs no window.
 */
export class TrayService implements SyncStatusListener {
  readonly #options: TrayServiceOptions;
  #hasAutoSync = false;
  #progress = '';
  #waiting = '';
  /** What waits in other accounts. */
  #left: readonly LeftWork[] = [];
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
    this.#show();
  }

  showLeft(works: readonly LeftWork[]): void {
    this.#left = works;
    this.#show();
  }

  showSyncProgress(progress: GlobalSyncProgress | null): void {
    const left = progress ? progress.totalFiles - progress.completedFiles : 0;
    const status = left > 0 ? `Syncing ${left} ${left === 1 ? 'file' : 'files'}…` : '';
    if (status === this.#progress) return;
    this.#progress = status;
    this.#show();
  }

  showWaiting(waiting: string): void {
    if (waiting === this.#waiting) return;
    this.#waiting = waiting;
    this.#show();
  }

  /** Tells the user, the first time that the window is gone, that the program is not. */
  notifyHiddenToTray(): void {
    if (this.#hasToldOfHiding) return;
    this.#hasToldOfHiding = true;
    void this.#options.notify({
      title: 'Corvane is still running',
      body: this.#hasAutoSync
        ? 'Auto-sync continues in the background. Click the menu bar icon to reopen.'
        : this.#left.map(describeLeftWork).join(' '),
      isSilent: true,
      onClick: this.#options.showMainWindow,
    });
  }

  #show(): void {
    const { tray, showMainWindow, returnTo, quit } = this.#options;
    if (!this.#hasAutoSync && onlyKinds(this.#left, ['syncedFolders']).length === 0) {
      if (tray.isShown) tray.remove();
      return;
    }
    const left = this.#left.map(describeLeftWork);
    const returns = this.#left.map((work) => ({
      label: `Go to ${nameOfOwner(work)}`,
      onClick: () => returnTo(work),
    }));
    const status = [this.#progress, this.#waiting, ...left].filter(Boolean).join(' · ');
    tray.show({
      tooltip: status ? `Corvane — ${status}` : 'Corvane',
      menu: [
        [{ label: 'Show Corvane', onClick: showMainWindow }],
        [{ label: status || 'Idle' }],
        ...(returns.length > 0 ? [returns] : []),
        [{ label: 'Quit Corvane', onClick: quit }],
      ],
      onClick: showMainWindow,
    });
  }
}
