import { withinTime } from '../../async/withinTime.ts';
import { MultipartStoppedError, type StopMode } from '../../transfers/index.ts';
import type { PushRun } from '../push/pushRun.ts';

/** What is done to a profile's files or to what is known of them: one thing at a time. */
export type Activity = 'push' | 'pull' | 'recovery' | 'conflict action';

interface Work {
  activity: Activity;
  stop: AbortController;
  /** The run of a push. While it only waits for large files, something else may be done beside it. */
  run?: PushRun;
}

/** In milliseconds: nobody waits longer for the end of what was stopped. */
const longestStop = 5000;

/** What is under way for each profile. */
export class ProfileWork {
  readonly #works = new Map<string, Map<Work, Promise<unknown>>>();
  /** Work whose end has been waited for long enough: a logout stops everything again and again. */
  readonly #stopping = new WeakMap<Work, Promise<unknown>>();

  /** To be called only when the profile is not busy. `onEnd` is called before anybody hears of the result. */
  begin<Result>(
    profileId: string,
    work: Work,
    begin: () => Promise<Result>,
    onEnd: () => void,
  ): Promise<Result> {
    const works = this.#works.get(profileId) ?? new Map<Work, Promise<unknown>>();
    this.#works.set(profileId, works);
    const ended = Promise.resolve()
      .then(begin)
      .finally(() => {
        works.delete(work);
        if (works.size === 0) this.#works.delete(profileId);
        onEnd();
      });
    works.set(work, ended);
    return ended;
  }

  /** Why something else has to wait. */
  busyWith(profileId: string): Activity | undefined {
    return this.#find(profileId).find(({ run }) => !run?.isResting)?.activity;
  }

  /** The push that only waits for large files. */
  restingRun(profileId: string): PushRun | undefined {
    return this.#find(profileId).find(({ run }) => run?.isResting)?.run;
  }

  /** Returns when nothing else is done to the profile. */
  async untilAlone(profileId: string, run: PushRun): Promise<void> {
    const others = [...(this.#works.get(profileId) ?? [])].filter(([work]) => work.run !== run);
    await Promise.allSettled(others.map(([, ended]) => ended));
  }

  /** Returns when the profile is not busy any more, or after so many milliseconds. */
  async untilFree(profileId: string, patience: number): Promise<void> {
    const works = [...(this.#works.get(profileId) ?? [])].filter(([{ run }]) => !run?.isResting);
    const ended = Promise.allSettled(works.map(([, end]) => end));
    await withinTime(ended, patience, 'It goes on').catch(() => {});
  }

  has(profileId: string): boolean {
    return this.#works.has(profileId);
  }

  get profileIds(): string[] {
    return [...this.#works.keys()];
  }

  /** Whether anything is done. Stopped work does nothing more, though it may still wait for a drive that does not answer. */
  get isActive(): boolean {
    return [...this.#works.keys()].some((profileId) =>
      this.#find(profileId).some(({ stop }) => !stop.signal.aborted),
    );
  }

  /** Returns when the profile's work has stopped, or after 5 seconds. A pause keeps what large files have sent. */
  async stop(profileId: string, mode: StopMode, which: (activity: Activity) => boolean = () => true) {
    const works = [...(this.#works.get(profileId) ?? [])].filter(([{ activity }]) => which(activity));
    await Promise.all(
      works.map(([work, ended]) => {
        work.stop.abort(new MultipartStoppedError(mode));
        const stopping =
          this.#stopping.get(work) ?? withinTime(ended, longestStop, 'It is still stopping').catch(() => {});
        this.#stopping.set(work, stopping);
        return stopping;
      }),
    );
  }

  #find(profileId: string): Work[] {
    return [...(this.#works.get(profileId)?.keys() ?? [])];
  }
}
