import { FileChangedError } from '../steps/step.ts';

/** All in milliseconds. What is sent sooner may be sent again at once. */
const longUpload = 1000;
const longestRest = 5 * 60_000;

/** Keeps files that are written to again and again from filling the line: each rests twice as long as its last upload took. */
export class FileRests {
  readonly #ends = new Map<string, number>();

  /** Fails with a `FileChangedError` while the file rests: a later run sends it. */
  async send<Result>(path: string, send: () => Promise<Result>): Promise<Result> {
    const began = performance.now();
    if (began < (this.#ends.get(path) ?? 0)) throw new FileChangedError();
    this.#ends.delete(path);
    const note = () => {
      const now = performance.now();
      const took = now - began;
      if (took > longUpload) this.#ends.set(path, now + Math.min(2 * took, longestRest));
    };
    try {
      const result = await send();
      note();
      return result;
    } catch (error) {
      if (error instanceof FileChangedError) note();
      throw error;
    }
  }

  /** The user wants all files to be sent now. */
  end(): void {
    this.#ends.clear();
  }
}
