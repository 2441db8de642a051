import { execFile, spawn } from 'node:child_process';
import {
  existsSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  realpathSync,
  renameSync,
  rmSync,
  symlinkSync,
} from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { basename, dirname, join, relative } from 'node:path';
import { promisify } from 'node:util';
import { codedError } from '../../errors/codedError.ts';
import type { FeedSettings } from './releaseFeed.ts';
import { type Release, releaseFiles } from './signedRelease.ts';

const run = promisify(execFile);

/**
 * The copy of the program that the user has installed. Its versions lie side by side. The link `current` leads to the one that
 * starts, and `previous` to the one before it until it has started: scripts/installed/corvane goes back to that otherwise, and
 * leaves `failed` behind.
 */
export class InstalledCopy {
  /** Of the version that runs. */
  readonly #folder: string;
  readonly #versions: string;
  readonly #home: string;
  /** The update that starts next. */
  #next: string | undefined;
  /** Where updates come from. */
  readonly feed: FeedSettings;

  /** The copy to which a version belongs; nothing for one that is not installed, or gets no updates. */
  static around(folder: string): InstalledCopy | undefined {
    const feed = join(folder, 'releases.json');
    const isInstalled = existsSync(join(folder, '..', '..', 'current')) && existsSync(feed);
    return isInstalled ? new InstalledCopy(folder, JSON.parse(readFileSync(feed, 'utf8'))) : undefined;
  }

  private constructor(folder: string, feed: FeedSettings) {
    this.#folder = folder;
    this.#versions = dirname(folder);
    this.#home = dirname(this.#versions);
    this.feed = feed;
  }

  /** The update that did not start, if that is how this version came to run again. */
  get failedVersion(): string | undefined {
    try {
      return /^[^-]+/.exec(basename(readlinkSync(join(this.#home, 'failed'))))?.[0];
    } catch {
      return undefined;
    }
  }

  /** Removes all other versions that are there now. To be called once this one has started, before it looks for updates. */
  async removeOthers(): Promise<void> {
    if (!this.#isCurrent()) return;
    const names = readdirSync(this.#versions).filter((name) => name !== basename(this.#folder));
    rmSync(join(this.#home, 'previous'), { force: true });
    for (const name of names) await rm(join(this.#versions, name), { recursive: true });
  }

  /** Where the archive of a release is to be saved. */
  archivePath(release: Release): string {
    return join(this.#versions, releaseFiles.archive(release));
  }

  /** Puts a release beside this version, to start after it. */
  async add(release: Release): Promise<void> {
    const archive = this.archivePath(release);
    const folder = await mkdtemp(join(this.#versions, `${release.version}-`));
    try {
      await run('tar', ['-xzf', archive, '-C', folder, '--strip-components=1']).catch((error) => {
        // The archive is known to be whole: where tar fails there was no room, for which it has no code of its own.
        throw error.code === 2 ? codedError('ENOSPC', error.message) : error;
      });
      // A power cut must not leave a version of empty files.
      await run('sync', ['--file-system', folder]);
    } catch (error) {
      await rm(folder, { recursive: true });
      throw error;
    } finally {
      await rm(archive);
    }
    this.#next = folder;
  }

  /** Lets the update that was added start from now on, if there is one. */
  installUpdate(): void {
    // Otherwise that has happened, or the user has installed something else meanwhile.
    if (!this.#next || !this.#isCurrent()) return;
    this.#link('previous', this.#folder);
    this.#link('current', this.#next);
  }

  /** Starts the program as soon as this process has ended. */
  startAgain(args: readonly string[]): void {
    const launcher = join(this.#home, 'current', 'corvane');
    // The end of its input is the end of this process.
    const wait = 'cat; exec "$0" "$@"';
    spawn('/bin/sh', ['-c', wait, launcher, ...args], {
      detached: true,
      stdio: ['pipe', 'ignore', 'ignore'],
    });
  }

  #isCurrent(): boolean {
    return realpathSync(join(this.#home, 'current')) === this.#folder;
  }

  /** Replaces a link in one step, so that there is no moment without it. */
  #link(name: string, folder: string): void {
    const link = join(this.#home, name);
    const fresh = `${link}.new`;
    rmSync(fresh, { force: true });
    symlinkSync(relative(this.#home, folder), fresh);
    renameSync(fresh, link);
  }
}
