import type { PlannedUpload } from '../plan/planPush.ts';
import { FileChangedError } from '../steps/step.ts';

/** All in milliseconds. What is sent sooner may be sent again at once. */
const longUpload = 1000;
const longestRest = 5 * 60_000;

/** Keeps files that are written to again and again from filling the line: each rests twice as long as its last upload took. */
export class FileRests {
  readonly #sent = new Map<string, { md5: string; until: number }>();

  /** Fails with a `FileChangedError` while the file rests: a later run sends it. What was not written to never rests. */
  async send<Result>(
    { absolutePath, md5 }: Pick<PlannedUpload, 'absolutePath' | 'md5'>,
    send: () => Promise<Result>,
  ): Promise<Result> {
    const began = performance.now();
    const last = this.#sent.get(absolutePath);
    if (last && last.md5 !== md5 && began < last.until) throw new FileChangedError();
    this.#sent.delete(absolutePath);
    try {
      return await send();
    } finally {
      const now = performance.now();
      const took = now - began;
      const until = now + Math.min(2 * took, longestRest);
      if (took > longUpload) this.#sent.set(absolutePath, { md5, until });
    }
  }

  /** The user wants all files to be sent now. */
  end(): void {
    this.#sent.clear();
  }
}
