import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { millisecondsUntilTransferWindow } from '@corvane/bridge/folder-sync/transferWindow.ts';
import type { AutomaticPullParts } from './automaticPullParts.ts';

/** All in milliseconds. */
const shortestInterval = 30_000;
const usualInterval = 5 * 60_000;
/** In milliseconds: after that a pull is tried again while something else is done to the profile. */
const soon = 3000;

/**
 * Pulls all of a profile: at once, and then at its interval if it has one. What only hears of changes needs the first pull,
 * too: nobody may have listened when they came.
 */
export class ScheduledPull {
  readonly #parts: Pick<AutomaticPullParts, 'store' | 'engine'>;
  readonly #profileId: string;
  #timer: NodeJS.Timeout | undefined;
  /** A pull is to come as soon as it can, and not only at the next interval. */
  #isOwed = false;
  #isStopped = false;

  constructor(parts: AutomaticPullParts, profileId: string) {
    this.#parts = parts;
    this.#profileId = profileId;
    this.begin();
  }

  begin(): void {
    this.#isOwed = true;
    this.#schedule(0);
  }

  /** Begins no further pull. */
  stop(): void {
    this.#isStopped = true;
    clearTimeout(this.#timer);
  }

  #schedule(pause: number): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#pull(), pause).unref();
  }

  async #pull(): Promise<void> {
    const { store, engine } = this.#parts;
    const profile = store.profiles.getProfile(this.#profileId);
    if (!profile || !(profile.autoPullEnabled || this.#isOwed)) return;
    const wait = engine.isBusy(profile.id) ? soon : millisecondsUntilTransferWindow(profile);
    this.#schedule(wait && this.#isOwed ? wait : intervalOf(profile));
    if (wait) return;

    this.#isOwed = false;
    const { ok } = await engine.pullProfile(profile.id, 'automatic');
    // Where another pull is to follow at once, this one was broken off for it.
    if (this.#isStopped || this.#isOwed) return;
    this.#isOwed = !ok;
  }
}

function intervalOf({ autoPullIntervalMs = usualInterval }: FolderSyncProfile): number {
  return Math.max(shortestInterval, autoPullIntervalMs);
}
