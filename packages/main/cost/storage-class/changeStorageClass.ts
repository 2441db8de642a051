/*
 * Lists the objects that are not in the class yet, then has each copied onto itself with the new
 * class, and sums up the results. The listing has to be complete before the first copy, so a
 * bucket that cannot be listed stays as it was. The copies run in several lanes that share the tag
 * watch, the losses, hasChanged and refusal. The error of one object does not stop the others,
 * except where the server does not know the class.
 */
import type { S3Client, StorageClass } from '@aws-sdk/client-s3';
import type { StorageClassChange } from '@corvane/bridge/cost/storageClass.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { changeEach } from '../../requests/changeEach.ts';
import { s3PartLimits } from '../../s3/copying/copyParts.ts';
import { beginRewriting, replaceByItself } from '../../s3/copying/rewriteObject.ts';
import type { ListedObject } from '../../s3/listing/folderListing.ts';
import { versioningOf } from '../../s3/versioning.ts';
import { inThousands } from '../../text/inThousands.ts';
import { listToChange } from './listToChange.ts';
import { TagWatch } from './watchTags.ts';

const lanes = 10;

interface ClassChange {
  /** From `holdClient`. */
  client: () => S3Client;
  bucketName: string;
  storageClass: StorageClass;
  /**
   * The total is the number of objects to change, without those already in the class.
   */
  onProgress: (done: number, total: number) => void;
}

/**
 * The two omitted fields are added by the caller, who stores the lost tags and gets an id for
 * them.
 */
type Outcome = Omit<StorageClassChange, 'tagRestoreRunId' | 'tagRestoreAvailable'> & Pick<TagWatch, 'lost'>;

/** Gives all objects of a bucket another storage class, and nothing else. Those that somebody replaces meanwhile stay. */
export async function changeStorageClass({
  client,
  bucketName,
  storageClass,
  onProgress,
}: ClassChange): Promise<Outcome> {
  const objects = await listToChange(client, bucketName, storageClass);
  const versioning = await versioningOf(client(), bucketName);
  const tags = new TagWatch(client);
  const run = beginRewriting();
  const losses: { key: string; error: string }[] = [];
  let hasChanged = false;
  /** Why the server takes no object into the class. */
  let refusal: Error | undefined;
  const change = async ({ key, size, eTag }: ListedObject) => {
    // Objects whose turn comes after the refusal fail here without a request.
    if (refusal) throw refusal;
    // Checked before the tags are read, so an object that is too large costs no request.
    if (size > s3PartLimits.singleCopyLimit)
      throw codedError('EntityTooLarge', 'Object exceeds 5GB CopyObject limit');
    const address = { bucketName, key };
    // Has to come before the copy: the function it returns compares the new object with the tags
    // as they were until then.
    const compareTags = await tags.begin(address);
    const target = { ...address, expectedETag: eTag };
    try {
      const { made, warning } = await replaceByItself(
        client,
        target,
        () => ({ StorageClass: storageClass }),
        run,
      );
      // Set before the tags are compared, so that an error in the comparison is not taken for a
      // refusal of the class.
      hasChanged = true;
      if (warning) losses.push({ key, error: warning });
      await compareTags(made);
    } catch (error) {
      // Once a single copy has succeeded the class is evidently known, and the same error then
      // concerns one object only.
      if (!hasChanged && isClassUnknown(error, client()))
        refusal = codedError(
          'InvalidStorageClass',
          `The server does not know the storage class ${storageClass}. No object was changed.`,
        );
      throw error;
    }
  };
  const { success, successCount, failed } = await changeEach(
    objects,
    { lanes, otherwise: 'Copy failed', onProgress: (done) => onProgress(done, objects.length) },
    change,
  );
  // Another lane may have succeeded after the refusal was set. The run then returns its outcome,
  // so that the change is reported.
  if (refusal && !hasChanged) throw refusal;
  return {
    success,
    updatedCount: successCount,
    errors: failed.length ? failed.map(({ key, code, error }) => ({ key, code, error })) : undefined,
    losses: losses.length ? losses : undefined,
    tagMismatchCount: tags.mismatchCount,
    tagMismatches: tags.mismatchCount ? tags.mismatches : undefined,
    tagsUnverified: tags.unverified,
    warning: warningOf(tags.unverified, versioning === 'Enabled' && successCount > 0),
    lost: tags.lost,
  };
}

/** Ceph says of a class that it does not have no more than that something is wrong. */
function isClassUnknown(error: unknown, { config }: S3Client): boolean {
  // InvalidArgument has many causes, so it counts only for servers with an endpoint of their own.
  return hasCode(error, 'InvalidStorageClass', ...(config.isCustomEndpoint ? ['InvalidArgument'] : []));
}

function warningOf(unverified: number, keepsVersions: boolean): string {
  // A count of 0 and false are filtered out, which leaves the first text alone.
  return [
    'Object tags are requested with TaggingDirective=COPY. Tag preservation requires tagging permissions and provider support. Tags are snapshotted before each copy and verified afterwards; objects whose tags differ can be re-applied from the snapshot.',
    unverified &&
      `Tags of ${inThousands(unverified)} object(s) could not be read before the copy (s3:GetObjectTagging), so they were not verified.`,
    keepsVersions &&
      'This bucket keeps old versions: those in the class from before stay, and are billed until they are deleted.',
  ]
    .filter(Boolean)
    .join(' ');
}
