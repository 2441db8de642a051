import { randomUUID } from 'node:crypto';
import type { Answer } from './content.ts';

/**
 * The Blobs in the fields of replies. They cross as what the page fetches: a message of that size would hold up both
 * sides.
 */
export class ReplyBlobs {
  readonly #waiting = new Map<string, Blob>();

  /** The reply without its Blobs, and the paths at which the page gets each of them, once. */
  layAside(reply: unknown): [reply: unknown, paths?: Record<string, string>] {
    if (typeof reply !== 'object' || reply === null) return [reply];
    const paths: Record<string, string> = {};
    for (const [field, value] of Object.entries(reply)) {
      if (!(value instanceof Blob)) continue;
      paths[field] = `/blobs/${randomUUID()}`;
      this.#waiting.set(paths[field], value);
    }
    if (Object.keys(paths).length === 0) return [reply];
    return [Object.fromEntries(Object.entries(reply).filter(([field]) => !(field in paths))), paths];
  }

  /** What is there to fetch at a path, if anything. */
  async take(path: string): Promise<Answer | undefined> {
    const blob = this.#waiting.get(path);
    if (!blob) return undefined;
    this.#waiting.delete(path);
    return {
      status: 200,
      // It may come from anywhere: as a document it could do nothing.
      headers: {
        'content-type': blob.type,
        'content-security-policy': 'sandbox',
        'cache-control': 'no-store',
      },
      body: Buffer.from(await blob.arrayBuffer()),
    };
  }

  /** The document that was to fetch them has gone. */
  clear(): void {
    this.#waiting.clear();
  }
}
