import { randomUUID } from 'node:crypto';
import { type FileHandle, mkdir, open, rename, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';

/** A file of the drive whose content is on this computer, because a program has it open or it is not on S3. */
export interface LocalFile {
  /** Where its content is. */
  file: string;
  /** Of the content on S3 that it was made from; null for a new file. */
  baseEtag: string | null;
  /** Where it is saved, if that is not its own path: beside what somebody else has saved meanwhile. */
  savedAs?: string;
  /** How often it was changed, and how often when it was last saved. */
  changes: number;
  savedChanges: number;
  /** It never goes to S3, such as the lock of an editor. */
  staysHere: boolean;
  openCount: number;
  /** Ends with what is being done with it. */
  turn: Promise<unknown>;
}

/** By their paths in the drive. */
export class LocalFiles {
  readonly #folder: string;
  readonly #files = new Map<string, LocalFile>();
  readonly #handles = new Map<number, { handle: FileHandle; local: LocalFile }>();

  constructor(staging: string) {
    this.#folder = staging;
  }

  get(path: string): LocalFile | undefined {
    return this.#files.get(path);
  }

  /** The names of those in a folder that only this computer has. */
  namesIn(folder: string): string[] {
    const start = folder && `${folder}/`;
    return [...this.#files].flatMap(([path, { baseEtag }]) => {
      const name = path.slice(start.length);
      return path.startsWith(start) && !name.includes('/') && baseEtag === null ? name : [];
    });
  }

  /** Takes over a file, or begins an empty one. */
  async add(path: string, more: Partial<LocalFile> & { from?: string } = {}): Promise<LocalFile> {
    const { from, ...fields } = more;
    await mkdir(this.#folder, { recursive: true, mode: 0o700 });
    const file = join(this.#folder, `open-${randomUUID()}`);
    if (from) await rename(from, file);
    else await (await open(file, 'wx', 0o600)).close();
    return this.keep(path, { file, baseEtag: null, changes: 0, ...fields });
  }

  /** The content is where it is to be. */
  keep(
    path: string,
    local: Pick<LocalFile, 'file' | 'baseEtag' | 'changes'> & Partial<LocalFile>,
  ): LocalFile {
    const kept = { savedChanges: 0, staysHere: false, openCount: 0, turn: Promise.resolve(), ...local };
    this.#files.set(path, kept);
    return kept;
  }

  async open(local: LocalFile): Promise<number> {
    const handle = await open(local.file, 'r+');
    local.openCount++;
    this.#handles.set(handle.fd, { handle, local });
    return handle.fd;
  }

  handleOf(fd: number): { handle: FileHandle; local: LocalFile } {
    return this.#handles.get(fd)!;
  }

  async close(fd: number): Promise<void> {
    const { handle, local } = this.handleOf(fd);
    this.#handles.delete(fd);
    await handle.close();
    local.openCount--;
  }

  async move(from: string, to: string): Promise<void> {
    const local = this.#files.get(from);
    if (!local) return;
    this.#files.delete(from);
    await this.drop(to);
    this.#files.set(to, local);
  }

  /** Forgets a file here; S3 may have it. */
  async drop(path: string): Promise<void> {
    const local = this.#files.get(path);
    this.#files.delete(path);
    if (local) await rm(local.file, { force: true });
  }

  async sizeOf({ file }: LocalFile): Promise<{ size: number; mtime: Date }> {
    return await stat(file);
  }
}
