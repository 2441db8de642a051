import type { S3Client } from '@aws-sdk/client-s3';
import { FolderListing, type ListedObject } from '../../../s3/listing/folderListing.ts';
import { listPage } from '../../../s3/listing/listPage.ts';
import { FolderTally } from './folderTally.ts';

/** How many keys of the destination are held in memory, and a page more. */
const mostTaken = 10_000;

interface Move {
  bucketName: string;
  source: string;
  destination: string;
  /** How many objects to count at most, and a page more. */
  most: number;
}

export interface CountedFolder {
  tally: FolderTally;
  /** How many pages were listed for the count. */
  pages: number;
  /** Whether all objects were counted. */
  exact: boolean;
  /** Whether the new keys were compared with all keys at the destination. */
  areConflictsExact: boolean;
}

/** Counts the objects of a folder, and compares their new keys with those that are at the destination. */
export async function countFolder(
  client: () => S3Client,
  { bucketName, source, destination, most }: Move,
  onPage: (tally: FolderTally) => void,
): Promise<CountedFolder> {
  let pages = 0;
  /** Answers whether the listing has come to its end. */
  const list = async (Prefix: string, most: number, onObjects: (objects: ListedObject[]) => void) => {
    const listing = new FolderListing((ContinuationToken) => {
      pages++;
      return listPage(client(), { Bucket: bucketName, Prefix, ContinuationToken });
    });
    let listed = 0;
    for await (const objects of listing) {
      if (objects.length > 0 && listed >= most) return false;
      listed += objects.length;
      onObjects(objects);
    }
    return !listing.isCutShort;
  };

  const taken = new Set<string>();
  const areConflictsExact = await list(destination, mostTaken, (objects) => {
    for (const { key } of objects) taken.add(key);
  });
  const tally = new FolderTally();
  const exact = await list(source, most, (objects) => {
    for (const object of objects) tally.add(object, { source, destination, taken });
    onPage(tally);
  });
  return { tally, pages, exact, areConflictsExact };
}
