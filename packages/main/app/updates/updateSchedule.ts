import type { Shell } from '@corvane/shell';

const minute = 60_000;
const UPDATE_CHECK_INTERVAL_MS = 30 * minute;
/** A check that nobody asked for is left out so soon after another one. */
const UPDATE_CHECK_FOCUS_THROTTLE_MS = 15 * minute;
const networkRetryDelay = 2 * minute;

interface UpdateScheduleOptions {
  /** Answers whether the network was there. */
  check(): Promise<boolean>;
  log: Pick<Shell['log'], 'info'>;
}

/** Says when to look for updates, as long as the program runs. */
export class UpdateSchedule {
  readonly #options: UpdateScheduleOptions;
  #lastUpdateCheckAt = 0;
  #retry: NodeJS.Timeout | undefined;

  constructor(options: UpdateScheduleOptions) {
    this.#options = options;
  }

  start(): void {
    this.#check('startup');
    setInterval(() => this.#checkIfDue('interval'), UPDATE_CHECK_INTERVAL_MS);
  }

  /** A window of the program has the user's attention. */
  onFocus(): void {
    this.#checkIfDue('window-focus');
  }

  #checkIfDue(reason: string): void {
    if (Date.now() - this.#lastUpdateCheckAt >= UPDATE_CHECK_FOCUS_THROTTLE_MS) this.#check(reason);
    else this.#options.log.info(`[AutoUpdater] Skipping check (${reason}) due to throttle window.`);
  }

  async #check(reason: string): Promise<void> {
    const { check, log } = this.#options;
    this.#lastUpdateCheckAt = Date.now();
    log.info(`[AutoUpdater] Checking for updates (${reason})...`);
    if (await check()) return;
    log.info('[AutoUpdater] Network error detected, scheduling retry in 2 minutes...');
    clearTimeout(this.#retry);
    this.#retry = setTimeout(() => this.#check('retry-after-network-error'), networkRetryDelay);
  }
}
