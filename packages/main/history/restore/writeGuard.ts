import type { S3Client } from '@aws-sdk/client-s3';
import type { VersioningStatus } from '@corvane/bridge/bucket-settings/versions.ts';
import { readVersioning } from '../../bucket-settings/index.ts';
import { isDefiniteRefusal } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { findObject, type ObjectHead } from '../../s3/findObject.ts';
import type { Found } from '../../s3/markDeleted.ts';
import { hasOwnVersion } from '../../s3/versioning.ts';
import { conditionToReplace } from '../../s3/writeOnCondition.ts';
import type { SnapshotEntry } from '../snapshot/versionSnapshot.ts';
import type { FullPlan } from './planRestore.ts';

/** Looks before each write of a restore whether it would replace what the user has reviewed, and nothing else. */
export class WriteGuard {
  readonly #client: () => S3Client;
  readonly #bucketName: string;
  readonly #mayDestroy: boolean;
  #versioning: Promise<VersioningStatus> | undefined;

  constructor(client: () => S3Client, { bucketName, versioningStatus }: FullPlan) {
    this.#client = client;
    this.#bucketName = bucketName;
    this.#mayDestroy = versioningStatus === 'Suspended';
  }

  /**
   * Whether there is still an object at a key, and on which condition it may be replaced. Fails when somebody has written
   * another one since the review.
   */
  async findReviewed(key: string, reviewed: SnapshotEntry | undefined): Promise<Found> {
    const [found] = await Promise.all([this.#look(key, reviewed), this.checkVersioning()]);
    return found;
  }

  /** Fails once the bucket keeps no versions any more, unless the user has reviewed what that means. */
  async checkVersioning(): Promise<void> {
    if (this.#mayDestroy) return;
    // One question is enough for all writes that are about to begin.
    this.#versioning ??= readVersioning(this.#client(), this.#bucketName).finally(() => {
      this.#versioning = undefined;
    });
    const { status } = await this.#versioning;
    if (status !== 'Enabled') throw suspendedSince();
  }

  async #look(key: string, reviewed: SnapshotEntry | undefined): Promise<Found> {
    try {
      const found = await findObject(this.#client(), this.#bucketName, key);
      if (found && !isSame(found, reviewed)) throw writtenSince();
      return { isThere: !!found, condition: conditionToReplace(found) };
    } catch (error) {
      // Who may not look at an object may still delete it, and it stays in the history.
      if (!this.#mayDestroy && isDefiniteRefusal(error)) return { isThere: true, condition: {} };
      throw error;
    }
  }
}

/** Objects without a version of their own are replaced under the same id. */
function isSame(found: ObjectHead, reviewed: SnapshotEntry | undefined): boolean {
  if (!reviewed || reviewed.isDeleteMarker) return false;
  if (hasOwnVersion(found)) return found.VersionId === reviewed.versionId;
  return (
    isSameETag(found.ETag, reviewed.eTag) &&
    inSeconds(found.LastModified?.getTime()) === inSeconds(reviewed.lastModified)
  );
}

/** Some servers tell the time more exactly in lists. */
const inSeconds = (time = 0) => Math.floor(time / 1000);

export const writtenSince = () =>
  codedError(
    'PreconditionFailed',
    'Somebody has written this object since the plan was made. It was left as it is.',
  );

const suspendedSince = () =>
  codedError(
    'VersioningSuspended',
    'The versioning of the bucket was suspended since the plan was made: what is there now could be lost for good. Turn versioning on, or look at a new plan.',
  );
