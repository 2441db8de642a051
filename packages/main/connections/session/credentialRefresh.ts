import { messageOf } from '../../messageOf.ts';

export const REFRESH_CHECK_INTERVAL_MS = 5 * 60_000;
export const REFRESH_BEFORE_EXPIRY_MS = 10 * 60_000;

/** Renews the session's credentials shortly before they expire, or warns that it cannot. */
export class CredentialRefresh {
  /** Renews the credentials; the sign-in that can do so leaves it here. */
  renew: (() => Promise<void>) | null = null;
  readonly #warn: (reason: string) => void;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(warn: (reason: string) => void) {
    this.#warn = warn;
  }

  /** Watches credentials that expire at a time in milliseconds, in place of those watched so far. */
  start(expiresAt: number): void {
    this.stop();
    this.#timer = setInterval(() => void this.#check(expiresAt), REFRESH_CHECK_INTERVAL_MS);
    this.#timer.unref();
  }

  stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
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
    const timer = this.#timer;
    try {
      await this.renew();
      console.log('[S3ClientManager] Proactive credential refresh succeeded.');
    } catch (error) {
      const message = messageOf(error) || 'unknown error';
      console.warn('[S3ClientManager] Proactive credential refresh failed:', message);
      // Meanwhile another sign-in or a sign-out may have made these credentials nobody's concern.
      if (this.#timer === timer) this.#warn(`Credential refresh failed: ${message}`);
    }
  }
}
