import type { Message } from '@aws-sdk/client-sqs';

/** How often a message may lead to a pull that fails. */
const mostPulls = 5;
const mostMessages = 1000;

/** Counts how often messages have led to pulls that failed. */
export class FailedMessages {
  /** By the messages' ids, the latest last. */
  readonly #counts = new Map<string, number>();

  /** Whether a message can be removed whose pull has ended, though with these paths another one might succeed. */
  mayGo({ MessageId, ReceiptHandle = '' }: Message, failedPaths: string[]): boolean {
    const id = MessageId ?? ReceiptHandle;
    const count = (this.#counts.get(id) ?? 0) + 1;
    this.#counts.delete(id);
    if (failedPaths.length === 0) return true;
    if (count === mostPulls) {
      console.warn(
        `[folderSyncEngine] Dropping S3 event message for ${failedPaths.join(', ')} after ${count} failed pull attempts`,
      );
      return true;
    }
    this.#counts.set(id, count);
    const [oldest] = this.#counts.keys();
    if (this.#counts.size > mostMessages) this.#counts.delete(oldest!);
    return false;
  }
}
