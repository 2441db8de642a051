import type { ListObjectsRequest, ObjectListing } from '@corvane/bridge/objects/browsing.ts';
import type { Answer } from '../../../answers/answerOf.ts';
import { formatCount } from '../../../text/formatNumbers.ts';

/** The objects right below a prefix, or all that begin with it. */
export interface BucketPlace {
  bucketName: string;
  prefix: string;
  withFolderContents?: boolean;
}

/** An object by its key; one of both buckets by the part after the prefix, with its size in each. */
export interface ComparedObject {
  key: string;
  size: number;
  rightSize?: number;
}

export interface BucketDiff {
  onlyLeft: ComparedObject[];
  both: ComparedObject[];
  onlyRight: ComparedObject[];
  /** How many folders lie beside the objects on both sides. What is in them was not compared. */
  folders: number;
}

type ListPage = (request: ListObjectsRequest) => Promise<Answer<ObjectListing>>;

/** The most objects of one side that are kept in memory and can be scrolled through. */
const mostObjects = 1_000_000;

/** Compares what lies in two buckets by name and size. */
export async function compareBuckets(
  left: BucketPlace,
  right: BucketPlace,
  listPage: ListPage,
  signal: AbortSignal,
): Promise<BucketDiff> {
  const [leftList, rightList] = await Promise.all([
    listObjects(left, listPage, signal),
    listObjects(right, listPage, signal),
  ]);
  const [leftObjects, rightObjects] = [leftList.objects, rightList.objects];
  const folders = leftList.folders + rightList.folders;
  const diff: BucketDiff = { onlyLeft: [], both: [], onlyRight: [], folders };
  await forEachInTurns(leftObjects, ([name, object]) => {
    const other = rightObjects.get(name);
    if (other) diff.both.push({ key: name, size: object.size, rightSize: other.size });
    else diff.onlyLeft.push(object);
  });
  await forEachInTurns(rightObjects, ([name, object]) => {
    if (!leftObjects.has(name)) diff.onlyRight.push(object);
  });
  return diff;
}

/** The objects by the part of their keys after the prefix, and how many folders lie beside them. */
async function listObjects(
  { bucketName, prefix, withFolderContents }: BucketPlace,
  listPage: ListPage,
  signal: AbortSignal,
): Promise<{ objects: Map<string, ComparedObject>; folders: number }> {
  const objects = new Map<string, ComparedObject>();
  let folders = 0;
  let continuationToken: string | undefined;
  do {
    signal.throwIfAborted();
    const page = await listPage({
      bucketName,
      prefix: prefix || undefined,
      continuationToken,
      maxKeys: 1000,
      ...(withFolderContents && { withFolderContents }),
    });
    for (const { key, size, isFolder } of page.objects)
      if (isFolder) folders++;
      else objects.set(key.slice(prefix.length), { key, size });
    if (objects.size > mostObjects)
      throw new Error(
        `More than ${formatCount(mostObjects)} objects lie there in "${bucketName}", too many to compare. Narrow the prefix.`,
      );
    continuationToken = page.isTruncated ? page.nextContinuationToken : undefined;
  } while (continuationToken);
  return { objects, folders };
}

/** Lets the window draw and answer now and then. */
async function forEachInTurns<Item>(items: Iterable<Item>, work: (item: Item) => void): Promise<void> {
  let count = 0;
  for (const item of items) {
    work(item);
    count++;
    if (count % 20_000 === 0) await new Promise((resolve) => setTimeout(resolve));
  }
}
