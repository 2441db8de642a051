import type { S3Client, Tag } from '@aws-sdk/client-s3';
import type { TagMismatch } from '@corvane/bridge/cost/storageClass.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { WrittenObject } from '../../s3/copying/losableTags.ts';
import { readTags } from '../../s3/copying/readTags.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { headObject } from '../../s3/findObject.ts';
import { fingerprintFromHead, MAX_TAG_RESTORE_ENTRIES, type SavedTags, sameTagSet } from './savedTags.ts';

/** How many are named. */
const mostNamed = 200;

/** Compares the tags of objects before and after their change, and keeps those that were lost. */
export class TagWatch {
  /** What was lost, by key. */
  readonly lost = new Map<string, SavedTags>();
  readonly mismatches: TagMismatch[] = [];
  mismatchCount = 0;
  /** How many objects have tags that could not be read before. */
  unverified = 0;
  readonly #client: () => S3Client;

  constructor(client: () => S3Client) {
    this.#client = client;
  }

  /** To be called before an object changes, and the answer with what was written. */
  async begin(address: ObjectAddress): Promise<(made: WrittenObject) => Promise<void>> {
    const client = this.#client();
    const saved = await readTags(client, address).catch(() => undefined);
    if (!saved) this.unverified++;
    return async (made) => {
      if (saved?.length) await this.#compare(address, saved, made);
    };
  }

  async #compare(address: ObjectAddress, saved: Tag[], made: WrittenObject): Promise<void> {
    let [after, reason]: [Tag[] | undefined, string] = [undefined, 'Tags differ after the copy'];
    try {
      after = await readTags(this.#client(), address, made.VersionId);
      if (sameTagSet(saved, after)) return;
      if (!after.length) reason = 'Tags were dropped by the copy';
    } catch (error) {
      reason = `Could not read tags after the copy: ${messageOf(error) || 'unknown error'}`;
    }
    this.mismatchCount++;
    if (this.lost.size < MAX_TAG_RESTORE_ENTRIES)
      this.lost.set(address.key, {
        saved,
        after,
        versionId: made.VersionId,
        fingerprint: await this.#identify(address, made),
      });
    if (this.mismatches.length < mostNamed) {
      const counts = { savedTagCount: saved.length, currentTagCount: after?.length };
      this.mismatches.push({ key: address.key, ...counts, reason });
    }
  }

  async #identify({ bucketName, key }: ObjectAddress, made: WrittenObject) {
    const found = await headObject(this.#client(), bucketName, key, made.VersionId).catch(() => undefined);
    // Another object may have come to the key meanwhile: it must not get these tags.
    return found && isSameETag(found.ETag, made.ETag) ? fingerprintFromHead(found) : undefined;
  }
}
