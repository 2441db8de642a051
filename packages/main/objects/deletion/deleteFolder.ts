/*
 * Empties a folder by listing its objects and deleting each listed page before the next is
 * fetched. Counts and errors gather outside the try, so that they are also answered when the
 * listing fails halfway. A page that cannot be deleted is noted and the loop goes on, while a
 * failing listing ends the work.
 */
import type { DeleteError, DeleteFolderResult } from '@corvane/bridge/objects/browsing.ts';
import { holdClient } from '../../connections/index.ts';
import { failureOf, refuse } from '../../requests/answer.ts';
import { isFilled } from '../../requests/inputs.ts';
import { deleteKeys } from '../../s3/deleteKeys.ts';
import { FolderListing } from '../../s3/listing/folderListing.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { invalidAnswer } from '../../s3/listing/refuseListing.ts';
import { refuseMeeting } from '../../s3/places/refuseMeeting.ts';
import { type DeletionServices, deletionOfFolders } from './findUnfinishedWork.ts';

/** How many errors are told one by one: none of a folder's millions of objects may be the user's to delete. */
const mostErrors = 1000;

/** Deletes all objects whose keys begin with a prefix, page by page. What was deleted before a failure stays so. */
export async function deleteFolder(
  services: DeletionServices,
  { bucketName, folderPrefix }: { bucketName: string; folderPrefix: string },
): Promise<DeleteFolderResult> {
  if (!isFilled(bucketName)) return refuse('Bucket name is required.', 'InvalidParameter_BucketName');
  // An empty prefix would match every key in the bucket.
  if (!isFilled(folderPrefix)) {
    return refuse('Folder prefix is required and cannot be empty.', 'InvalidParameter_FolderPrefix');
  }
  let deletedCount = 0;
  let errorCount = 0;
  const errors: DeleteError[] = [];
  const note = (found: DeleteError[]) => {
    errorCount += found.length;
    // With 990 errors kept and 20 more found, 10 are added here, while `errorCount` still grows by
    // 20.
    errors.push(...found.slice(0, mostErrors - errors.length));
  };
  try {
    const client = holdClient(services);
    await refuseMeeting(services.work, deletionOfFolders(services, bucketName, [folderPrefix]));
    const listing = new FolderListing((ContinuationToken) =>
      listPage(client(), { Bucket: bucketName, Prefix: folderPrefix, ContinuationToken }),
    );
    for await (const objects of listing) {
      const keys = objects.map(({ key }) => ({ Key: key }));
      try {
        const deletion = await deleteKeys(client, bucketName, keys);
        deletedCount += deletion.deleted;
        note(deletion.errors);
      } catch (error) {
        // A request that fails as a whole counts as one error without a key, however many objects
        // it was for.
        note([{ message: failureOf(error, 'Batch delete request failed').error }]);
      }
    }
    // Known only after the loop, when the listed part has already been deleted; the count in the
    // answer still includes it.
    if (listing.isCutShort)
      throw invalidAnswer('The server listed only a part of the folder. Delete it again for the rest.');
  } catch (error) {
    return { ...failureOf(error, 'Unknown error deleting folder.'), errors, deletedCount };
  }
  if (errorCount === 0) return { success: true, deletedCount };
  const first = errors[0]?.message || 'Unknown error';
  return {
    ...refuse(`Completed with ${errorCount} error(s). First: ${first}`),
    errors,
    deletedCount,
  };
}
