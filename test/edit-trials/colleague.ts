import { setTimeout as sleep } from 'node:timers/promises';
import {
  CopyObjectCommand,
  DeleteObjectCommand,
  HeadObjectCommand,
  ListObjectVersionsCommand,
  PutObjectCommand,
  PutObjectTaggingCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { hasCode } from '../../packages/main/errors/awsErrors.ts';
import { contentOf } from '../sync-trials/contents.ts';
import type { Lots } from '../sync-trials/lots.ts';
import { objectKeys } from './writer.ts';

/** Somebody who changes the same objects with another program. */
export class Colleague {
  readonly #client: S3Client;
  readonly #lots: Lots;
  readonly #log: (text: string) => void;
  /** The mark that an object is deleted, by the version that was its last one. */
  readonly deleted = new Map<string, string>();
  /** Versions that are copies of earlier ones. */
  readonly restored = new Set<string>();
  #count = 0;

  constructor(client: S3Client, lots: Lots, log: (text: string) => void) {
    this.#client = client;
    this.#lots = lots;
    this.#log = log;
  }

  async work(isWorking: () => boolean): Promise<void> {
    while (isWorking()) {
      await sleep(this.#lots.next() * 400);
      await this.change(this.#lots.pick(objectKeys)).catch((error) => {
        // Somebody else was faster.
        if (!hasCode(error, 'PreconditionFailed', 'NotFound', 'NoSuchKey', 'MethodNotAllowed')) throw error;
      });
    }
  }

  async change(key: string): Promise<void> {
    const lots = this.#lots;
    const change = lots.weigh([
      [4, this.write],
      [2, this.#delete],
      [2, this.#restore],
      [1, this.#tag],
    ]);
    this.#log(`colleague: ${key} ${await change(key)}`);
  }

  readonly write = async (Key: string) => {
    const id = `colleague-${++this.#count}`;
    const Body = contentOf(id, 1 + Math.floor(this.#lots.next() * 3));
    // Its ETag tells nothing of the content.
    const encryption = this.#lots.isDrawn(0.3) && ({ ServerSideEncryption: 'aws:kms' } as const);
    await this.#client.send(new PutObjectCommand({ Bucket: 'photos', Key, Body, ...encryption }));
    return `is ${id}`;
  };

  #delete = async (Key: string) => {
    const place = { Bucket: 'photos', Key };
    const { ETag, VersionId } = await this.#client.send(new HeadObjectCommand(place));
    const mark = await this.#client.send(new DeleteObjectCommand({ ...place, IfMatch: ETag }));
    this.deleted.set(VersionId!, mark.VersionId!);
    return 'is deleted';
  };

  /** Brings back an earlier version, or writes the same once more. */
  #restore = async (Key: string) => {
    const { Versions = [] } = await this.#client.send(
      new ListObjectVersionsCommand({ Bucket: 'photos', Prefix: Key }),
    );
    if (Versions.length === 0) return 'has no versions';
    const { VersionId } = this.#lots.pick(Versions);
    const CopySource = `photos/${Key}?versionId=${VersionId}`;
    const copy = await this.#client.send(new CopyObjectCommand({ Bucket: 'photos', Key, CopySource }));
    this.restored.add(copy.VersionId!);
    return `is ${VersionId} again`;
  };

  #tag = async (Key: string) => {
    const TagSet = [{ Key: 'topic', Value: String(++this.#count) }];
    await this.#client.send(new PutObjectTaggingCommand({ Bucket: 'photos', Key, Tagging: { TagSet } }));
    return 'is tagged';
  };
}
