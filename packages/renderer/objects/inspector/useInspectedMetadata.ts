import type { ObjectMetadata } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { useEffect } from 'react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { useObjectMetadata } from '../../bucket-settings/index.ts';
import { useRestingKey } from '../../hooks/useRestingKey.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { useObjectRefresh } from './useObjectRefresh.ts';

/** What S3 tells of the inspected object. While neither `metadata` nor `error` is there, it is being read. */
export interface InspectedMetadata {
  metadata: ObjectMetadata | undefined;
  error: Error | undefined;
  /** The object that the user stays at: the one he has just come to, or still the one before. */
  restingKey: string;
  retry: () => void;
}

/** Reads an object's metadata, anew as soon as the list shows another object in its place, or none any more. */
export function useInspectedMetadata(bucketName: string, item: ObjectListItem): InspectedMetadata {
  const key = useRestingKey(item.key);
  const isHere = key === item.key;
  const reading = useObjectMetadata({ bucketName, key });
  const read = reading.isPending || reading.isLoadingError ? undefined : reading.data;
  const { refresh } = useObjectRefresh({ bucketName, key });

  const isOld = isHere && read !== undefined && isReplaced(read, item);
  const isListed = item.lastModified !== undefined;
  const listed = `${item.key} ${item.lastModified?.getTime()} ${item.size}`;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each object that the list has shown there
  useEffect(() => {
    if (isOld || (read && isHere && !isListed)) refresh();
  }, [listed]);

  const isCurrent = isHere && !(isOld && reading.isFetching);
  const error = isCurrent ? (reading.error ?? undefined) : undefined;
  return {
    // What was read of an object that is not there any more is no substitute for a failed read.
    metadata: isCurrent && !(error && (isOld || isGone(error))) ? read : undefined,
    error,
    restingKey: key,
    retry: () => void reading.refetch(),
  };
}

/** Whether a failure tells that there is no such object. */
export function isGone(error: Error): boolean {
  return error instanceof RequestFailure && /^(NotFound|NoSuchKey|HTTP_404)$/.test(error.code ?? '');
}

/** S3 tells an object's time in whole seconds, some servers' lists more exactly. */
function isReplaced(read: ObjectMetadata, { lastModified, size }: ObjectListItem): boolean {
  if (!lastModified || !read.lastModified) return false;
  const [listedAt, readAt] = [lastModified.getTime(), Date.parse(read.lastModified)].map((time) =>
    Math.floor(time / 1000),
  );
  return listedAt! > readAt! || (listedAt === readAt && size !== read.contentLength);
}
