/*
 * Makes changes to the shared bucket from outside the sync program, one after another at random
 * short intervals. Each change first reads the object, then deletes or writes it only if it is
 * still as it was read. The journal gets what is given up before the request and what is written
 * after it, so that the trial can tell lost content from replaced content.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { DeleteObjectCommand, GetObjectCommand, PutObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import { hasCode } from '../../packages/main/errors/awsErrors.ts';
import { names } from './busyUser.ts';
import { contentOf, startOf } from './contents.ts';
import type { Journal } from './journal.ts';
import type { Lots } from './lots.ts';

/** Somebody who changes the bucket with another program, which notes nothing on objects. */
export class Stranger {
  readonly #client: S3Client;
  readonly #journal: Journal;
  readonly #lots: Lots;
  readonly #log: (text: string) => void;
  /**
   * Keeps ids apart between instances that share a journal, as each starts counting at 0.
   */
  readonly #born = Date.now().toString(36);
  #count = 0;

  constructor(
    client: S3Client,
    { journal, lots, log }: { journal: Journal; lots: Lots; log(text: string): void },
  ) {
    this.#client = client;
    this.#journal = journal;
    this.#lots = lots;
    this.#log = log;
  }

  async work(times: number): Promise<void> {
    // A fraction rounds up: 2.4 gives 3 turns. A refused change uses up its turn, too.
    for (let count = 0; count < times; count++) {
      await sleep(this.#lots.next() * 300);
      await this.#change(this.#lots.pick(names)).catch((error) => {
        // Somebody else was faster.
        if (!hasCode(error, 'PreconditionFailed', 'ConditionalRequestConflict', 'NoSuchKey')) throw error;
      });
    }
  }

  async #change(name: string): Promise<void> {
    const place = { Bucket: 'photos', Key: `copy/${name}` };
    const { eTag, id: over } = await this.#look(place);
    // Noted first, since a request may take effect although its reply never arrives.
    if (over) this.#journal.add({ gaveUp: over });
    if (eTag && this.#lots.isDrawn(0.2)) {
      await this.#client.send(new DeleteObjectCommand({ ...place, IfMatch: eTag }));
      this.#log(`stranger: ${name} is deleted`);
      return;
    }
    const id = `stranger-${this.#born}-${++this.#count}`;
    const command = new PutObjectCommand({
      ...place,
      ...(eTag ? { IfMatch: eTag } : { IfNoneMatch: '*' }),
      Body: contentOf(id, 1 + Math.floor(this.#lots.next() * 3)),
      // Its ETag tells nothing of the content.
      ...(this.#lots.isDrawn(0.5) && { ServerSideEncryption: 'aws:kms' }),
    });
    await this.#client.send(command);
    this.#journal.add({ wrote: id, over, at: name });
    this.#log(`stranger: ${id} is put at ${name}`);
  }

  async #look(place: { Bucket: string; Key: string }): Promise<{ eTag?: string | undefined; id?: string }> {
    try {
      const { ETag, Body } = await this.#client.send(new GetObjectCommand(place));
      return { eTag: ETag, id: startOf(Buffer.from(await Body!.transformToByteArray())) };
    } catch (error) {
      // No object is an ordinary answer here: without an ETag, the caller creates one.
      if (hasCode(error, 'NoSuchKey')) return {};
      throw error;
    }
  }
}
