import type { Message } from '@aws-sdk/client-sqs';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import {
  isWithinTransferWindow,
  millisecondsUntilTransferWindow,
} from '@corvane/bridge/folder-sync/transferWindow.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import { isReadOnly } from '../../../workbench/index.ts';
import type { AutomaticPullParts } from './automaticPullParts.ts';
import { FailedMessages } from './failedMessages.ts';
import { LastingFailure } from './lastingFailure.ts';
import type { Queue } from './queueRequests.ts';
import { parseS3EventMessage, pathsForS3Events, type S3Event } from './s3Events.ts';

/** All in milliseconds. */
const pauseBetween = 1000;
const longestPause = 60_000;
/** After how many failures of a kind it is told again. */
const failuresUntilTold = 10;

/** A message, and the profiles that it concerns. */
interface Delivery {
  message: Message;
  events: S3Event[];
  concerned: FolderSyncProfile[];
}

/**
 * Listens to a queue for all profiles that have it, and pulls the paths that its messages name. A message is removed once each
 * profile that it concerns is done with it; one that stays comes again after a minute.
 */
export class EventQueue {
  readonly #parts: AutomaticPullParts;
  readonly #queue: Queue;
  readonly #getProfiles: () => FolderSyncProfile[];
  readonly #stop = new AbortController();
  readonly #receiving: LastingFailure;
  readonly #removing: LastingFailure;
  readonly #failedMessages = new FailedMessages();
  #timer: NodeJS.Timeout | undefined;

  /** `getProfiles` answers the profiles that have the queue, as they stand. */
  constructor(parts: AutomaticPullParts, queue: Queue, getProfiles: () => FolderSyncProfile[]) {
    this.#parts = parts;
    this.#queue = queue;
    this.#getProfiles = getProfiles;
    const tell = (message: string) => {
      for (const { id } of getProfiles()) parts.events.error(id, message);
    };
    this.#receiving = new LastingFailure(tell, failuresUntilTold);
    this.#removing = new LastingFailure(tell, failuresUntilTold);
    this.#schedule(0);
  }

  /** Removes nothing more, and ends the request that waits for messages. */
  stop(): void {
    clearTimeout(this.#timer);
    this.#stop.abort();
  }

  #schedule(pause: number): void {
    if (this.#stop.signal.aborted) return;
    this.#timer = setTimeout(() => void this.#poll(), pause).unref();
  }

  async #poll(): Promise<void> {
    this.#schedule(this.#pauseBefore() || (await this.#receive()));
  }

  /** What no profile could pull now stays in the queue: it may give up messages that were received too often. */
  #pauseBefore(): number {
    const { engine, services } = this.#parts;
    if (isReadOnly(services.workbench)) return longestPause;
    const pauses = this.#getProfiles().map((profile) =>
      engine.isBusy(profile.id) ? pauseBetween : millisecondsUntilTransferWindow(profile),
    );
    return Math.min(longestPause, ...pauses);
  }

  /** Answers how long to wait before the next time. */
  async #receive(): Promise<number> {
    const { services, loadQueueRequests } = this.#parts;
    try {
      const { receiveMessages } = await loadQueueRequests();
      const messages = await receiveMessages(services, this.#queue, this.#stop.signal);
      this.#receiving.note();
      if (!this.#stop.signal.aborted) this.#take(messages);
      return pauseBetween;
    } catch (error) {
      if (this.#stop.signal.aborted) return 0;
      this.#receiving.note(`S3 event queue polling failed: ${messageOf(error)}`);
      return Math.min(longestPause, pauseBetween * 2 ** (this.#receiving.count - 1));
    }
  }

  /** Waits for no pull: that of one profile may take hours, and others have the queue as well. */
  #take(messages: Message[]): void {
    const profiles = this.#getProfiles();
    const deliveries = messages.map((message): Delivery => {
      const events = parseS3EventMessage(message.Body);
      const concerned = profiles.filter((profile) => pathsForS3Events(profile, events).length > 0);
      return { message, events, concerned };
    });
    const groups = Map.groupBy(deliveries, ({ concerned }) => concerned.map(({ id }) => id).join());
    for (const group of groups.values()) void this.#serve(group);
  }

  /** Pulls what messages name that concern the same profiles. */
  async #serve(deliveries: Delivery[]): Promise<void> {
    const events = deliveries.flatMap((delivery) => delivery.events);
    const pulls = deliveries[0]!.concerned.map(async (profile) => {
      if (!isWithinTransferWindow(profile)) return false;
      const paths = pathsForS3Events(profile, events);
      const { ok, pathOutcomes } = await this.#parts.engine.pullProfile(profile.id, 'automatic', paths);
      const isFailed = (path: string) =>
        (pathOutcomes?.[path] ?? 'transient-failure') === 'transient-failure';
      return ok && { profile, failed: new Set(paths.filter(isFailed)) };
    });
    const pulled = (await Promise.all(pulls)).filter((pull) => pull !== false);
    // Who could not pull is not done with any of them.
    if (pulled.length < pulls.length) return;
    const done = deliveries.filter(({ message, events }) => {
      const failed = pulled.flatMap((pull) =>
        pathsForS3Events(pull.profile, events).filter((path) => pull.failed.has(path)),
      );
      return this.#failedMessages.mayGo(message, failed);
    });
    await this.#remove(done.flatMap(({ message }) => message.ReceiptHandle ?? []));
  }

  async #remove(receiptHandles: string[]): Promise<void> {
    const { services, loadQueueRequests } = this.#parts;
    const { signal } = this.#stop;
    if (receiptHandles.length === 0 || signal.aborted || isReadOnly(services.workbench)) return;
    try {
      const { deleteMessages } = await loadQueueRequests();
      const left = await deleteMessages(services, this.#queue, signal, receiptHandles);
      this.#removing.note();
      if (left === 0) return;
      console.warn(
        `[folderSyncEngine] ${left} SQS event acknowledgement(s) failed; messages will be retried`,
      );
    } catch (error) {
      if (!signal.aborted) this.#removing.note(`S3 event queue polling failed: ${messageOf(error)}`);
    }
  }
}
