import { chmodSync, readdirSync, rmSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { atExit } from './programs/atExit.ts';
import { SAMPLE_FILE } from './summarizeScratchDir.ts';

const options = { recursive: true, force: true, maxRetries: 3 };

/** A folder for one run that nobody else can open. It goes when it is disposed of, and with this process at the latest. */
export class RunFolder implements AsyncDisposable {
  readonly path: string;
  readonly #forget: () => void;

  /** The name gets an ending that nobody can guess. */
  static async create(name: string): Promise<RunFolder> {
    return new RunFolder(await mkdtemp(join(tmpdir(), name)));
  }

  private constructor(path: string) {
    this.path = path;
    this.#forget = atExit(() => removeAtOnce(path));
  }

  /** Code that uploads a file finds one, if that can be written. */
  async addSample(): Promise<void> {
    const text = 'Sample upload content from Corvane sandbox.\n';
    await writeFile(join(this.path, SAMPLE_FILE), text).catch(() => {});
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await rm(this.path, options).catch(async () => {
      unlock(this.path);
      await rm(this.path, options).catch(() => {});
    });
    this.#forget();
  }
}

/** For when this process is about to end. */
export function removeAtOnce(path: string): void {
  try {
    rmSync(path, options);
  } catch {
    unlock(path);
    attempt(() => rmSync(path, options));
  }
}

/** What was downloaded for a build is often protected from changes, and so from its removal. */
function unlock(folder: string): void {
  attempt(() => chmodSync(folder, 0o700));
  const entries = attempt(() => readdirSync(folder, { withFileTypes: true })) ?? [];
  for (const entry of entries) if (entry.isDirectory()) unlock(join(folder, entry.name));
}

/** What cannot be removed stays: the run has ended all the same. */
function attempt<T>(work: () => T): T | undefined {
  try {
    return work();
  } catch {
    return undefined;
  }
}
