import type { S3Client } from '@aws-sdk/client-s3';
import { archiveClasses } from '@corvane/bridge/bucket-settings/archive.ts';
import type {
  DownloadEntry,
  DownloadSelection,
  PlanDownloadRequest,
} from '@corvane/bridge/transfers/multiDownload.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { inLanes } from '../../async/inLanes.ts';
import { findObject } from '../../s3/findObject.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { isObjectArchived } from '../../s3/restoreHeader.ts';

interface FoundObjects {
  /** In the order of the selection, each key once. Their paths are their keys. */
  entries: DownloadEntry[];
  /** The keys of the objects that must be restored before they can be downloaded. */
  archived: Set<string>;
}

interface ResolveOptions {
  /** Ends the listing at the next request. */
  signal: AbortSignal;
  /** Whether a listing can tell which of the archived objects have been restored. */
  tellsRestored: boolean;
}

/** How many folders are listed, or files looked at, at once. */
const lanes = 8;

const mostObjects = 1_000_000;

/** Finds every object that is selected, in all of each folder. */
export async function resolveSelection(
  client: S3Client,
  { bucketName: Bucket, selections }: PlanDownloadRequest,
  { signal, tellsRestored }: ResolveOptions,
): Promise<FoundObjects> {
  const archived = new Set<string>();
  const failed = new AbortController();
  const ended = AbortSignal.any([signal, failed.signal]);
  let count = 0;

  const add = (found: DownloadEntry[], entry: DownloadEntry, isArchived: boolean) => {
    found.push(entry);
    if (isArchived) archived.add(entry.key);
    count += 1;
    if (count <= mostObjects) return;
    throw new Error(`Selection exceeds the ${mostObjects.toLocaleString()} object safety limit`);
  };

  const listFolder = async (found: DownloadEntry[], Prefix: string) => {
    let token: string | undefined;
    do {
      ended.throwIfAborted();
      const page = await listPage(client, {
        Bucket,
        Prefix,
        MaxKeys: 1000,
        ContinuationToken: token,
        ...(tellsRestored && { OptionalObjectAttributes: ['RestoreStatus'] }),
      });
      for (const {
        Key: key = '',
        Size: size = 0,
        ETag: eTag,
        StorageClass,
        RestoreStatus,
      } of page.Contents ?? []) {
        if (key.endsWith('/') && size === 0) continue;
        const isArchived = archiveClasses.includes(StorageClass ?? '');
        add(
          found,
          { key, size, eTag, archivePath: key },
          tellsRestored && isArchived && !RestoreStatus?.RestoreExpiryDate,
        );
      }
      token = page.NextContinuationToken;
    } while (token);
  };

  const lookAtFile = async (found: DownloadEntry[], key: string) => {
    ended.throwIfAborted();
    const head = await findObject(client, Bucket, key);
    if (!head)
      throw new Error(`“${visibleName(key)}” is not there any more. Refresh the list, and select again.`);
    const { ContentLength: size = 0, ETag: eTag } = head;
    add(found, { key, size, eTag, archivePath: key }, isObjectArchived(head));
  };

  const places = withoutOverlaps(selections).map((selection) => ({
    ...selection,
    found: [] as DownloadEntry[],
  }));
  try {
    await inLanes(lanes, places, ({ key, isFolder, found }) =>
      isFolder ? listFolder(found, key) : lookAtFile(found, key),
    );
  } finally {
    // After a failure the other lanes have nothing to look for any more.
    failed.abort();
  }
  return { entries: places.flatMap(({ found }) => found), archived };
}

/** Leaves out what is selected twice, or lies in a folder that is selected as well. */
function withoutOverlaps(selections: readonly DownloadSelection[]): DownloadSelection[] {
  // In this order a folder is followed by all that is in it.
  const sorted = selections.toSorted(
    (one, other) => compare(one.key, other.key) || Number(other.isFolder) - Number(one.isFolder),
  );
  const kept = new Set<DownloadSelection>();
  let last: DownloadSelection | undefined;
  for (const selection of sorted) {
    const { key } = selection;
    if (last && (last.isFolder ? key.startsWith(last.key) : key === last.key)) continue;
    kept.add(selection);
    last = selection;
  }
  return selections.filter((selection) => kept.has(selection));
}

function compare(one: string, other: string): number {
  if (one === other) return 0;
  return one < other ? -1 : 1;
}
