import { onWakeUp } from '../../async/onWakeUp.ts';
import { messageOf } from '../../errors/messageOf.ts';

export const REFRESH_CHECK_INTERVAL_MS = 5 * 60_000;
export const REFRESH_BEFORE_EXPIRY_MS = 10 * 60_000;
/** Milliseconds between a renewal that failed and the next. The wait doubles each time. */
const firstWait = 5000;
const longestWait = 3_600_000;

/** Renews the session's credentials shortly before they expire, or warns that it cannot. */
export class CredentialRefresh {
  /** Renews the credentials; the sign-in that can do so leaves it here. */
  renew: (() => Promise<void>) | null = null;
  readonly #warn: (reason: string) => void;
  #timer: ReturnType<typeof setInterval> | undefined;
  #retry: ReturnType<typeof setTimeout> | undefined;
  #ignoreWakeUps = () => {};
  /** The renewal under way. */
  #renewal: Promise<void> | undefined;

  constructor(warn: (reason: string) => void) {
    this.#warn = warn;
  }

  /** Watches credentials that expire at a time in milliseconds, in place of those watched so far. */
  start(expiresAt: number): void {
    this.stop();
    this.#timer = setInterval(() => void this.#check(expiresAt), REFRESH_CHECK_INTERVAL_MS);
    this.#timer.unref();
    // In a computer's sleep they expire without ever having been about to at a check.
    this.#ignoreWakeUps = onWakeUp(() => {
      if (this.renew && expiresAt - Date.now() <= REFRESH_BEFORE_EXPIRY_MS) void this.#tryToRenew();
    });
  }

  stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
    clearTimeout(this.#retry);
    this.#ignoreWakeUps();
  }

  /** Renews the credentials at once, if that is possible. Calls at the same time share one renewal. */
  async renewNow(): Promise<void> {
    this.#renewal ??= this.renew?.().finally(() => {
      this.#renewal = undefined;
    });
    await this.#renewal;
  }

  async #check(expiresAt: number): Promise<void> {
    const left = expiresAt - Date.now();
    if (left <= 0 || left > REFRESH_BEFORE_EXPIRY_MS) return;
    console.log(
      `[S3ClientManager] Credentials expire in ${Math.round(left / 1000)}s — attempting proactive refresh.`,
    );
    if (!this.renew) {
      console.warn('[S3ClientManager] No refresh callback registered; credentials expiring soon.');
      this.#warn("Credentials expire soon and can't be refreshed automatically.");
      return;
    }
    const failure = await this.#tryToRenew();
    if (failure) this.#warn(`Credential refresh failed: ${failure}`);
  }

  /** Answers why it failed. Retries follow, also after the expiry: perhaps the network was gone. */
  async #tryToRenew(wait = firstWait): Promise<string | undefined> {
    const timer = this.#timer;
    try {
      await this.renewNow();
      console.log('[S3ClientManager] Proactive credential refresh succeeded.');
      return undefined;
    } catch (error) {
      const message = messageOf(error) || 'unknown error';
      console.warn('[S3ClientManager] Proactive credential refresh failed:', message);
      // Meanwhile another sign-in or a sign-out may have made these credentials nobody's concern.
      if (this.#timer !== timer) return undefined;
      clearTimeout(this.#retry);
      const next = Math.min(wait * 2, longestWait);
      this.#retry = setTimeout(() => void this.#tryToRenew(next), wait);
      this.#retry.unref();
      return message;
    }
  }
}
