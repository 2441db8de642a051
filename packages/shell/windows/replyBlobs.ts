import { randomUUID } from 'node:crypto';
import type { Answer } from './content.ts';

/** Other messages pass between the pieces, and the browser goes on answering the user's hand. */
const pieceBytes = 256 * 1024;

/**
 * The Blobs in the fields of replies. They cross as what the page fetches, piece by piece: a message of that size would
 * hold up everything on its way.
 */
export class ReplyBlobs {
  readonly #waiting = new Map<string, Blob>();

  /** The reply without its Blobs, and the paths at which the page gets the pieces of each, once. */
  layAside(reply: unknown): [reply: unknown, paths?: Record<string, string[]>] {
    if (typeof reply !== 'object' || reply === null) return [reply];
    const blobs = Object.entries(reply).filter(([, value]) => value instanceof Blob);
    if (blobs.length === 0) return [reply];
    const rest = Object.entries(reply).filter(([, value]) => !(value instanceof Blob));
    return [
      Object.fromEntries(rest),
      Object.fromEntries(blobs.map(([field, blob]) => [field, this.#cut(blob)])),
    ];
  }

  #cut(blob: Blob): string[] {
    const id = randomUUID();
    return Array.from({ length: Math.ceil(blob.size / pieceBytes) || 1 }, (_, index) => {
      const path = `/blobs/${id}/${index}`;
      this.#waiting.set(path, blob.slice(index * pieceBytes, (index + 1) * pieceBytes, blob.type));
      return path;
    });
  }

  /** What is there to fetch at a path, if anything. */
  async take(path: string): Promise<Answer | undefined> {
    const blob = this.#waiting.get(path);
    if (!blob) return undefined;
    this.#waiting.delete(path);
    return {
      status: 200,
      // The content may come from anywhere: as a document it could do nothing.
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
