import type { PlannedUpload } from '../plan/planPush.ts';
import { FileChangedError } from '../steps/step.ts';

/** All in milliseconds. What takes less may be sent again at once. */
const longUpload = 1000;
const longestRest = 5 * 60_000;

interface SentFile {
  md5: string;
  /** For how long the file was sent since it has arrived last. */
  inVain: number;
  restsUntil: number;
}

/**
 * Keeps files that are written to again and again from filling the line: each rests twice as long as its last upload took, or
 * all of those in a row that it has outrun.
 */
export class FileRests {
  readonly #sent = new Map<string, SentFile>();

  /** Fails with a `FileChangedError` while the file rests: a later run sends it. What was not written to never rests. */
  async send<Result>(
    { absolutePath, md5 }: Pick<PlannedUpload, 'absolutePath' | 'md5'>,
    send: () => Promise<Result>,
  ): Promise<Result> {
    const began = performance.now();
    for (const [path, { restsUntil, inVain }] of this.#sent)
      if (restsUntil < began && !inVain) this.#sent.delete(path);
    const last = this.#sent.get(absolutePath);
    if (last && last.md5 !== md5 && began < last.restsUntil) throw new FileChangedError();
    const rest = (took: number, inVain: number) => {
      const restsUntil = performance.now() + Math.min(2 * took, longestRest);
      if (took > longUpload) this.#sent.set(absolutePath, { md5, inVain, restsUntil });
      else this.#sent.delete(absolutePath);
    };
    try {
      const result = await send();
      rest(performance.now() - began, 0);
      return result;
    } catch (error) {
      const inVain = performance.now() - began + (last?.inVain ?? 0);
      rest(inVain, inVain);
      throw error;
    }
  }

  /** The user wants all files to be sent now. */
  end(): void {
    this.#sent.clear();
  }
}
