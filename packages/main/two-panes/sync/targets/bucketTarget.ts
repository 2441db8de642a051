/*
 * Uploads reviewed files to a bucket and deletes reviewed objects from it, refusing whatever has
 * changed since the review. A copy checks the local file first, then what is at its key, and
 * passes both findings on to the upload as conditions, so that a change in between is noticed too.
 * What is read of an object about to be replaced also supplies the headers and access rights to
 * keep. A removal looks at the object and deletes it only if it still matches. Each failure is
 * thrown as an error for that one row or item.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { SyncItem, SyncRow } from '@corvane/bridge/two-panes/localSync.ts';
import mime from 'mime';
import { isFailedCondition } from '../../../errors/awsErrors.ts';
import { createAclReader, oncePerBucket } from '../../../s3/access-rights/accessRights.ts';
import { removeLookedAt } from '../../../s3/copying/removeSource.ts';
import { isSameETag } from '../../../s3/eTags.ts';
import { findObject, type ObjectHead } from '../../../s3/findObject.ts';
import { type ReplacedObject, readReplaced } from '../../../s3/readReplaced.ts';
import { checkCondition } from '../../../s3/writeOnCondition.ts';
import { checkBucketHasWebsiteHosting, type Transfers } from '../../../transfers/index.ts';
import type { ReviewedSync } from '../takePlan.ts';
import { assertLocalUnchanged } from './localFiles.ts';
import type { SyncCopy, SyncTarget } from './syncTarget.ts';
import { targetNames } from './targetNames.ts';

/** In bytes. */
const smallFile = 1024 ** 2;
/**
 * Which of the two messages is used depends on whether the review had found an object at the key.
 */
const changed = 'Remote target changed after review';
const appeared = 'Remote target appeared after review';

interface Options {
  /** The bucket is a site: what a file is tells its name, and only CloudFront reads it. */
  isSite?: boolean;
}

/** Brings files from the folder to the bucket. */
export class BucketTarget implements SyncTarget {
  readonly #sync: ReviewedSync;
  readonly #isSite: boolean;
  /** The key that a row's file gets. */
  readonly keyOf: (row: SyncRow) => string;
  /**
   * Called anew at each use, so no client is held on to between requests.
   */
  readonly #client: () => S3Client;
  readonly #uploads: Transfers['uploads'];
  readonly #readAcl = createAclReader();
  readonly #hostsWebsite = oncePerBucket(checkBucketHasWebsiteHosting);

  constructor(
    sync: ReviewedSync,
    client: () => S3Client,
    uploads: Transfers['uploads'],
    { isSite = false }: Options = {},
  ) {
    this.#sync = sync;
    this.#isSite = isSite;
    // Worked out from all rows at once and the prefix of the bucket, before the first copy starts.
    this.keyOf = targetNames(sync.rows.values(), sync.bucket.prefix);
    this.#client = client;
    this.#uploads = uploads;
  }

  /** Answers the ETag of the new object. */
  async copy(row: SyncRow, { signal, onProgress }: SyncCopy): Promise<string | undefined> {
    const { source, target } = row;
    const { folder, bucket, owner } = this.#sync;
    // The row must have a source: one without it is a matter for removal, not for a copy. The size
    // and time found here are what the upload is later held to.
    const { path, stats } = await assertLocalUnchanged(folder.path, source!);
    const s3Key = this.keyOf(row);
    const replaced = await this.#assertRemoteTargetUnchanged(s3Key, target, stats.size);
    // Outside a site an existing object keeps its type. For a new one this stays undefined, and
    // the choice is left to the upload.
    const contentType = this.#isSite
      ? (mime.getType(path) ?? 'application/octet-stream')
      : replaced?.preserve.contentType;
    // The condition covers the time since the look. A replaced object must still have the ETag
    // just read, and at a new key there must be nothing. The size and time of the file go along in
    // decidedOn, so that an edit after the local check is noticed. Website hosting is asked about
    // only for new objects outside a site.
    const result = await this.#uploads.uploadOverseen(
      {
        bucketName: bucket.bucket,
        s3Key,
        filePath: path,
        owner,
        knownSize: Promise.resolve(stats.size),
        overseer: { onProgress },
      },
      {
        ...(replaced
          ? {
              preserve: { ...replaced.preserve, contentType },
              contentType,
              ifMatch: replaced.head.ETag,
            }
          : { ifNoneMatch: '*', looksFirst: this.#client().config.isCustomEndpoint }),
        hasWebsiteHosting:
          !replaced && !this.#isSite && (await this.#hostsWebsite(this.#client(), bucket.bucket)),
        metadata: { 'mirelo-local-mtime': String(stats.mtime.getTime()) },
        decidedOn: { size: stats.size, mtimeMs: stats.mtimeMs },
      },
      signal,
    );
    // A failed condition comes first, to get the message of the review instead of the general
    // error of the upload.
    if (result.preconditionFailed) throw new Error(target ? changed : appeared);
    if (result.paused) throw new Error('The sign-in ended before the upload did; sign in and compare again');
    if (!result.success) throw new Error(result.error);
    // By now the new object is in place. The row still counts as failed, so that the user learns
    // which access was not carried over, and the message says that the upload itself was done.
    const lostAccess = await replaced?.lostAccess();
    if (lostAccess) throw new Error(`It was uploaded. ${lostAccess}`);
    return result.etag;
  }

  async remove(item: SyncItem): Promise<void> {
    const address = { bucketName: this.#sync.bucket.bucket, key: item.realName };
    const found = await findObject(this.#client(), address.bucketName, address.key);
    // An object that is already gone ends up here as false, just like one with another ETag or
    // size. The deletion gets what was found, and can still answer that it did not take place.
    const isRemoved =
      found && isReviewed(found, item) && (await removeLookedAt(this.#client(), address, found));
    if (!isRemoved) throw new Error(changed);
  }

  async close(): Promise<void> {}

  /**
   * Looks at what an upload would replace, as not every server minds a condition. Answers what is to be kept of it. Uploads
   * of small new files look themselves, which takes less.
   */
  async #assertRemoteTargetUnchanged(
    key: string,
    target: SyncItem | undefined,
    size: number,
  ): Promise<ReplacedObject | undefined> {
    const { bucket: bucketName } = this.#sync.bucket;
    if (target) {
      const replaced = await readReplaced(this.#client, { bucketName, key }, { readAcl: this.#readAcl });
      // Compared with the review, not just with the look itself: the ETag passed on as a condition
      // would otherwise approve whatever is there now.
      if (!isReviewed(replaced.head, target)) throw new Error(changed);
      return replaced;
    }
    // A file of exactly 1,048,576 bytes still returns here and relies on the upload. One byte
    // more, and the key is looked at first, so that a large file is not sent in vain.
    if (size <= smallFile) return undefined;
    // Only a failed condition means that something is there. Other errors, such as a lost
    // connection, go on unchanged.
    await checkCondition({ client: this.#client(), bucketName, key }, { IfNoneMatch: '*' }).catch((error) => {
      throw isFailedCondition(error) ? new Error(appeared) : error;
    });
    return undefined;
  }
}

/**
 * Without an ETag from the review the size alone decides. With one, both must match: an object of
 * the same three bytes in length but with another ETag is refused.
 */
function isReviewed({ ETag, ContentLength }: ObjectHead, { eTag, size }: SyncItem): boolean {
  return (eTag === undefined || isSameETag(ETag, eTag)) && ContentLength === size;
}
