import type { ListedObject } from '@corvane/bridge/objects/browsing.ts';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { credentialsStore } from '../../connections/index.ts';
import { isIndexToken, isListedLive } from './liveFolders.ts';

/** One page of a folder's listing. */
export interface ObjectListingPage {
  success: true;
  objects: ListedObject[];
  /** Whether more follows. */
  isTruncated: boolean;
  nextContinuationToken?: string | undefined;
  /** The bucket's. */
  region?: string | undefined;
  source: 's3' | 'local-index';
  /** How long the request took, in milliseconds. */
  latencyMs: number;
  /** Three fields only from the local index: the folder's objects and folders in all, and when it was made. */
  indexed?: true;
  totalChildren?: number;
  indexUpdatedAt?: number;
}

export interface ObjectsPageRequest {
  bucketName: string;
  /** The folder's prefix; empty for the bucket's root. */
  prefix: string;
  /** None for the first page. */
  continuationToken?: string | null | undefined;
  maxKeys: number;
}

/** Lists one page: from the local index when the bucket is in it, else from S3. */
export async function listObjectsPage({
  bucketName,
  prefix,
  continuationToken,
  maxKeys,
}: ObjectsPageRequest): Promise<ObjectListingPage> {
  const isIndexed = isIndexToken(continuationToken);
  const mayBegin = !continuationToken && !isListedLive({ bucketName, prefix });
  const request = { ...(prefix && { prefix }), ...(continuationToken && { continuationToken }), maxKeys };

  // The index knows buckets by their names, and only those of AWS are unique.
  if (isIndexed || (mayBegin && !credentialsStore.getState().endpointUrl)) {
    const reply = await api
      .inventoryBrowse({ bucket: bucketName, ...request })
      .catch((error) => ({ success: false as const, error: messageOf(error, '') }));
    if (reply.success && reply.indexed) return { ...reply, source: 'local-index' };
    if (isIndexed)
      throw new Error(
        (!reply.success && reply.error) ||
          'The local index changed while paging; return to the first page and retry',
      );
  }

  const start = performance.now();
  const reply = await answerOf(
    api.listObjectsForBucket({ bucketName, ...request }),
    'Failed to list objects from bucket.',
  );
  return { ...reply, source: 's3', latencyMs: Math.round((performance.now() - start) * 10) / 10 };
}
