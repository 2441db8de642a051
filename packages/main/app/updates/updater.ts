import { type UpdateFailure, updateEvents } from '@corvane/bridge/app/updates.ts';
import type { EventDeclaration } from '@corvane/bridge/declare.ts';
import type { Shell } from '@corvane/shell';
import { isTransientTransferError } from '../../errors/awsErrors.ts';
import type { InstalledCopy } from './installedCopy.ts';
import type { ReleaseFeed } from './releaseFeed.ts';
import { ReleaseProblem, saved } from './releaseProblem.ts';
import { isNewer, type Release } from './signedRelease.ts';

interface UpdaterOptions {
  /** The one that runs. */
  version: string;
  copy: Pick<InstalledCopy, 'failedVersion' | 'archivePath' | 'add'>;
  feed: Pick<ReleaseFeed, 'findLatest' | 'download'>;
  log: Pick<Shell['log'], 'info' | 'error'>;
  /** Pushes an event to the window. */
  tell<Payload>(event: EventDeclaration<Payload>, payload: NoInfer<Payload>): void;
}

/** Downloads newer releases and makes them ready to start. Nobody hears twice of the same trouble unless they ask. */
export class Updater {
  readonly #options: UpdaterOptions;
  #checking: Promise<boolean> | undefined;
  /** The version that starts next. */
  #ready: string | undefined;
  /** Of which releases the user knows that they could not be had. Trying again does not help where the trouble lasts. */
  readonly #troubles = new Map<string, 'passing' | 'lasting'>();

  constructor(options: UpdaterOptions) {
    this.#options = options;
  }

  get isReady(): boolean {
    return this.#ready !== undefined;
  }

  /** Looks for a newer release and gets it. Answers false when the network has failed; anything else needs no hurry. */
  check({ isAsked }: { isAsked: boolean }): Promise<boolean> {
    this.#checking ??= this.#check(isAsked).finally(() => {
      this.#checking = undefined;
    });
    return this.#checking;
  }

  /** Tells the window of an update that is ready, also one that was not there to hear it. */
  tellIfReady(): void {
    if (this.#ready) this.#options.tell(updateEvents.downloaded, { version: this.#ready });
  }

  async #check(isAsked: boolean): Promise<boolean> {
    const { version, feed, log, tell } = this.#options;
    let newer: Release | undefined;
    try {
      log.info('[AutoUpdater] Checking for update...');
      const latest = await feed.findLatest();
      if (latest && isNewer(latest, this.#ready ?? version)) {
        newer = latest;
        await this.#get(newer, isAsked);
      } else {
        log.info('[AutoUpdater] Update not available.', latest);
        tell(updateEvents.notAvailable, { version: latest?.version ?? version });
      }
      return true;
    } catch (error) {
      log.error('[AutoUpdater] Error in auto-updater:', error);
      this.#tellTrouble(error as Error, newer, isAsked);
      return !isTransientTransferError(error);
    }
  }

  async #get(release: Release, isAsked: boolean): Promise<void> {
    const { version, copy, feed, log } = this.#options;
    const trouble = isAsked ? undefined : this.#troubles.get(release.version);
    if (trouble === 'lasting') return;
    if (copy.failedVersion && !isNewer(release, copy.failedVersion))
      throw new ReleaseProblem(
        `Version ${release.version} did not start on this computer. Version ${version} goes on in its place.`,
      );

    const tell: UpdaterOptions['tell'] = (event, payload) => {
      if (!trouble) this.#options.tell(event, payload);
    };
    log.info('[AutoUpdater] Update available.', release);
    tell(updateEvents.available, { version: release.version });
    const report = eachSecond((transferred, bytesPerSecond) => {
      const percent = (transferred / release.size) * 100;
      log.info(
        `[AutoUpdater] Download speed: ${bytesPerSecond} - Downloaded ${percent}% (${transferred}/${release.size})`,
      );
      tell(updateEvents.progress, { bytesPerSecond, percent, transferred, total: release.size });
    });
    await feed.download(release, copy.archivePath(release), report);
    await saved(release, copy.add(release));
    this.#ready = release.version;
    log.info('[AutoUpdater] Update downloaded. Waiting for user to initiate install.');
    this.tellIfReady();
  }

  #tellTrouble(error: Error, release: Release | undefined, isAsked: boolean): void {
    const lasts = error instanceof ReleaseProblem;
    const trouble = lasts ? 'lasting' : 'passing';
    const subject = release?.version ?? '';
    // Nobody has to know that there is no network: only a download that was announced is missed.
    const isNews = (lasts || release) && this.#troubles.get(subject) !== trouble;
    if (!isAsked && !isNews) return;
    this.#troubles.set(subject, trouble);
    const { stack, code, statusCode } = error as Partial<UpdateFailure>;
    const message = lasts
      ? error.message
      : release
        ? `The download of version ${release.version} broke off. It goes on by itself.`
        : 'The server with the updates cannot be reached.';
    this.#options.tell(updateEvents.failed, { message, stack, code, statusCode });
    // The window has taken back what it said of an earlier one.
    if (release) this.tellIfReady();
  }
}

/** Passes on how much has come, and how fast, at most once a second. */
function eachSecond(report: (transferred: number, bytesPerSecond: number) => void) {
  let last: { at: number; transferred: number } | undefined;
  return (transferred: number) => {
    const at = performance.now();
    const seconds = last ? (at - last.at) / 1000 : 0;
    if (last && seconds < 1) return;
    report(transferred, last ? Math.round((transferred - last.transferred) / seconds) : 0);
    last = { at, transferred };
  };
}
