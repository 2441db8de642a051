import { mkdir, mkdtemp, readdir, rm } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { type Crypt, cryptRemote } from '../rclone/cryptOptions.ts';
import { baseRcloneEnvironment } from '../rclone/environment.ts';
import { reasonOf, runRclone } from '../rclone/runRclone.ts';

interface EncryptedFile extends AsyncDisposable {
  filePath: string;
  /** Its path as the drive's folder has it in the bucket. */
  path: string;
}

/** Encrypts single files as an encrypted drive does, so that they can be sent on conditions that rclone does not know. */
export class Encryptor {
  readonly #rclonePath: string;
  readonly #crypt: Crypt;
  readonly #folder: string;

  /** What is encrypted stands in `folder` for as long as it is needed. */
  constructor(rclonePath: string, crypt: Crypt, folder: string) {
    this.#rclonePath = rclonePath;
    this.#crypt = crypt;
    this.#folder = folder;
  }

  async encrypt(dataPath: string, path: string): Promise<EncryptedFile> {
    await mkdir(this.#folder, { recursive: true, mode: 0o700 });
    const place = await mkdtemp(join(this.#folder, 'encrypted-'));
    const remove = () => rm(place, { recursive: true, force: true });
    try {
      const run = await runRclone({
        path: this.#rclonePath,
        // Names on disk are to be taken as they are.
        args: ['copyto', dataPath, `crypt:${path}`, '--local-encoding', 'None', '--log-level', 'NOTICE'],
        env: { ...baseRcloneEnvironment(), ...(await cryptRemote(this.#rclonePath, this.#crypt, place)) },
        timeLimit: 24 * 3_600_000,
      });
      if (run.outcome !== 'succeeded') throw new Error(reasonOf(run));
      const [found] = (await readdir(place, { recursive: true, withFileTypes: true })).filter((entry) =>
        entry.isFile(),
      );
      if (!found) throw new Error('rclone has not encrypted the file.');
      const filePath = join(found.parentPath, found.name);
      return {
        filePath,
        path: filePath.slice(place.length + 1).replaceAll(sep, '/'),
        [Symbol.asyncDispose]: remove,
      };
    } catch (error) {
      await remove();
      throw error;
    }
  }
}
