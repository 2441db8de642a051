/*
 * Makes random changes straight through the S3 client, beside the program that is tried. Each
 * change first gives up in the ledger what is seen at the place, then sends a request that holds
 * only for that version. A put that succeeds is noted as written, and a lost race takes the giving
 * up back.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { DeleteObjectCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { hasCode } from '../../packages/main/errors/awsErrors.ts';
import { contentOf } from '../sync-trials/contents.ts';
import type { Lots } from '../sync-trials/lots.ts';
import type { Ledger } from './ledger.ts';
import { folders, names } from './person.ts';
import { bucket, type Places } from './places.ts';

/** Somebody who changes the same objects with another program, and only what they have seen. */
export class Colleague {
  readonly #ledger: Ledger;
  readonly #places: Places;
  readonly #lots: Lots;
  readonly #log: (text: string) => void;
  /** The storages that are changed. */
  storages: readonly string[];

  constructor(ledger: Ledger, places: Places, lots: Lots, log: (text: string) => void) {
    this.#ledger = ledger;
    this.#places = places;
    this.#lots = lots;
    this.#log = log;
    this.storages = [...places.clients.keys()];
  }

  async work(isWorking: () => boolean): Promise<void> {
    while (isWorking()) {
      await sleep(this.#lots.next() * 500);
      await this.change();
    }
  }

  async change(): Promise<void> {
    const lots = this.#lots;
    const storage = lots.pick(this.storages);
    const key = lots.pick(folders) + lots.pick(names);
    // `storages` can be set from outside, but each name in it must be a key of `places.clients`,
    // or this is undefined.
    const client = this.#places.clients.get(storage)!;
    const at = `${storage}:${key}`;
    // Taken before the request, so that `wrote` also counts the text as given up when its place
    // was doomed meanwhile, even if that has ended by then.
    const begun = this.#ledger.length;
    let eTag: string | undefined;
    // The test also catches the ETag of what is found. It stays undefined when nothing is there.
    const given = await this.#ledger.giveUp((text) => {
      if (text.at !== at) return false;
      eTag = text.eTag;
      return true;
    });
    const place = { Bucket: bucket, Key: key };
    // With an ETag the put replaces just that version. Without one it succeeds only where no
    // object exists.
    const condition = eTag ? { IfMatch: eTag } : { IfNoneMatch: '*' };
    try {
      if (eTag && lots.isDrawn(0.2)) {
        await client.send(new DeleteObjectCommand({ ...place, IfMatch: eTag }));
        return this.#log(`colleague: deletes ${given} at ${at}`);
      }
      const id = `colleague-${lots.draw()}`;
      // A draw of 0.5 gives 1 + floor(1.5) = 2 as the second argument.
      const Body = contentOf(id, 1 + Math.floor(lots.next() * 3));
      await client.send(new PutObjectCommand({ ...place, ...condition, Body }));
      this.#ledger.wrote(id, at, begun);
      this.#log(`colleague: puts ${id} over ${given} at ${at}`);
    } catch (error) {
      // Somebody else was faster.
      if (!hasCode(error, 'PreconditionFailed', 'NoSuchKey', 'ConditionalRequestConflict')) throw error;
      // Nothing was replaced or deleted, so `findLost` has to count the text as needed again.
      given.keep();
    }
  }
}
