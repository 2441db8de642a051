import type { ObjectIdentifier, S3Client } from '@aws-sdk/client-s3';
import type { EmptyingRefusal } from '@corvane/bridge/objects/emptyBucket.ts';
import { isNotImplemented } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { deleteKeys } from '../../s3/deleteKeys.ts';
import { everyPage } from '../../s3/listing/everyPage.ts';
import { listVersionPage } from '../../s3/listing/listByMarkers.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { isOwnVersion, RefusedItems } from './refusedItems.ts';

/** What became of a bucket's objects, versions and delete markers. */
export interface EmptiedObjects {
  deleted: number;
  failed: number;
  /** The first refusals. */
  errors: EmptyingRefusal[];
  /** Versions that a lock holds. */
  lockedVersions: number;
}

/** How often a bucket is looked at again for what others have written meanwhile. */
const mostLooks = 10;

/**
 * Deletes all objects of a bucket with all their versions, and goes on after refusals. `client` is asked anew before each
 * request, and `onDeleted` hears after each batch how many are gone.
 */
export async function emptyBucketObjects(
  client: () => S3Client,
  bucketName: string,
  onDeleted?: (deleted: number) => void,
): Promise<EmptiedObjects> {
  const run = new ObjectPass(client, bucketName, onDeleted);
  await run.deleteAllVersions();
  for (let look = 0; look < mostLooks; look += 1) {
    const wereObjects = await run.deleteObjects();
    // What others have deleted meanwhile is kept as versions that no list of objects shows.
    const mayHideVersions = run.sawVersions && (wereObjects || !run.refused.failed);
    const wereVersions = mayHideVersions && (await run.deleteAllVersions());
    const { failed, errors, lockedVersions } = run.refused;
    if (failed || !(wereObjects || wereVersions))
      return { deleted: run.deleted, failed, errors, lockedVersions };
  }
  throw codedError(
    'EmptyBucketIncomplete',
    'The bucket is not empty: there are new objects in it whenever all have been deleted.',
  );
}

class ObjectPass {
  deleted = 0;
  readonly refused = new RefusedItems();
  /** Whether the bucket keeps versions, or has kept some. */
  sawVersions = false;
  readonly #client: () => S3Client;
  readonly #bucketName: string;
  readonly #onDeleted: ((deleted: number) => void) | undefined;

  constructor(client: () => S3Client, bucketName: string, onDeleted?: (deleted: number) => void) {
    this.#client = client;
    this.#bucketName = bucketName;
    this.#onDeleted = onDeleted;
  }

  /** Deletes all versions and delete markers, and answers whether there were any but those refused before. */
  async deleteAllVersions(): Promise<boolean> {
    let found = false;
    for await (const versions of everyPage((place?: VersionPlace) => this.#listVersions(place))) {
      const rest = versions.filter((version) => !this.refused.has(version));
      found ||= rest.length > 0;
      await this.#delete(rest);
    }
    return found;
  }

  /**
   * Looks for objects that no list of versions has shown, and answers whether there were any. Where the bucket keeps versions
   * they are left: a deletion by the key alone would only hide them.
   */
  async deleteObjects(): Promise<boolean> {
    let found = false;
    for await (const objects of everyPage((place?: string) => this.#listObjects(place))) {
      const rest = objects.filter(({ Key }) => !this.refused.hasKey(Key));
      found ||= rest.length > 0;
      if (found && this.sawVersions) return true;
      await this.#delete(rest, { Quiet: false });
    }
    return found;
  }

  async #delete(objects: readonly ObjectIdentifier[], options?: { Quiet: boolean }): Promise<void> {
    const { deleted, errors, hidden } = await deleteKeys(this.#client, this.#bucketName, objects, options);
    this.deleted += deleted - hidden.length;
    this.refused.add(errors);
    this.refused.add(hidden.map(versionsRemain));
    this.#onDeleted?.(this.deleted);
  }

  async #listVersions(place?: VersionPlace) {
    const page = await listVersionPage(this.#client(), { Bucket: this.#bucketName, ...place }).catch(
      (error: unknown) => {
        // The list of objects is then all that there is.
        if (isNotImplemented(error)) return undefined;
        throw error;
      },
    );
    const { Versions = [], DeleteMarkers = [], NextKeyMarker, NextVersionIdMarker } = page ?? {};
    this.sawVersions ||=
      DeleteMarkers.length > 0 || Versions.some(({ VersionId }) => isOwnVersion(VersionId));
    return {
      entries: [...Versions, ...DeleteMarkers].flatMap(({ Key, VersionId }) =>
        Key ? { Key, VersionId: VersionId || undefined } : [],
      ),
      next:
        page?.IsTruncated !== false && NextKeyMarker
          ? { KeyMarker: NextKeyMarker, VersionIdMarker: NextVersionIdMarker || undefined }
          : undefined,
    };
  }

  async #listObjects(ContinuationToken?: string) {
    const page = await listPage(this.#client(), { Bucket: this.#bucketName, ContinuationToken });
    return {
      entries: (page.Contents ?? []).map(({ Key = '' }) => ({ Key })),
      next: page.NextContinuationToken,
    };
  }
}

interface VersionPlace {
  KeyMarker: string;
  VersionIdMarker: string | undefined;
}

const versionsRemain = (key: string): EmptyingRefusal => ({
  key,
  code: 'VersionsRemain',
  message: "The bucket keeps versions: a delete marker was added but the object's versions remain.",
});
