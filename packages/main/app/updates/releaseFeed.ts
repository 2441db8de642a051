import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { open, rm } from 'node:fs/promises';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import type { NetworkSettings } from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { fetchUrlStream } from '../../transfers/index.ts';
import { ReleaseProblem, saved } from './releaseProblem.ts';
import { type Release, readSignedRelease, releaseFiles } from './signedRelease.ts';

/** Where the makers of the program publish its releases. */
export interface FeedSettings {
  /** Of their repository, as in https://github.com/OWNER/REPOSITORY. */
  address: string;
  /** As PEM; it tells whether a release comes from them. */
  publicKey: string;
}

interface ReleaseFeedOptions extends FeedSettings {
  /** The kind of this computer, such as "linux-x64". */
  platform: string;
  network: Pick<NetworkSettings, 'networkOptionsSnapshot'>;
}

/** How long the server may be silent, in milliseconds. */
const longestSilence = 60_000;

/** The published releases. By their signature they are known to be genuine, whoever has sent them. */
export class ReleaseFeed {
  readonly #options: ReleaseFeedOptions;

  constructor(options: ReleaseFeedOptions) {
    this.#options = options;
  }

  /** The latest release; nothing when it has none for this kind of computer. */
  async findLatest(): Promise<Release | undefined> {
    const { platform, publicKey } = this.#options;
    const answer = await this.#get(releaseFiles.record(platform)).catch((error) => {
      if (error.statusCode === 404) return undefined;
      throw error;
    });
    if (!answer) return undefined;
    const release = readSignedRelease(await text(answer.body), publicKey);
    if (release?.platform === platform) return release;
    throw new ReleaseProblem('A release was refused, as it does not come from the makers of Corvane.');
  }

  /** Brings the archive of a release into a file, and goes on with what an earlier try has left there. */
  async download(release: Release, path: string, onProgress: (transferred: number) => void): Promise<void> {
    const file = await saved(release, open(path, 'a'));
    try {
      let { size } = await file.stat();
      const range = size > 0 && { Range: `bytes=${size}-` };
      const { body, statusCode } = await this.#get(releaseFiles.archive(release), { ...range });
      if (statusCode !== 206) {
        await file.truncate();
        size = 0;
      }
      for await (const chunk of body as AsyncIterable<Buffer>) {
        size += chunk.length;
        // Whoever sends more than was published shall not fill the disk.
        if (size > release.size) break;
        await saved(release, file.appendFile(chunk));
        onProgress(size);
      }
    } finally {
      await file.close();
    }
    const sha256 = createHash('sha256');
    await pipeline(createReadStream(path), sha256);
    if (sha256.digest('hex') === release.sha256) return;
    await rm(path);
    throw new ReleaseProblem(
      `Version ${release.version} was refused, as its download is not what the makers of Corvane have published.`,
    );
  }

  async #get(file: string, headers: Record<string, string> = {}) {
    const { address, network } = this.#options;
    const silent = () => codedError('ETIMEDOUT', 'The server does not answer.');
    const stop = new AbortController();
    const timer = setTimeout(() => stop.abort(), longestSilence);
    try {
      const answer = await fetchUrlStream(`${address}/releases/latest/download/${file}`, {
        headers: { 'User-Agent': 'Mirelo-Updater', ...headers },
        network,
        signal: stop.signal,
      });
      answer.body.setTimeout(longestSilence, () => answer.body.destroy(silent()));
      return answer;
    } catch (error) {
      throw stop.signal.aborted ? silent() : error;
    } finally {
      clearTimeout(timer);
    }
  }
}
