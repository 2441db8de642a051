import type { S3MetadataStatus } from '@corvane/bridge/bucket-settings/metadataTables.ts';
import type { LocalIndexStatus } from '@corvane/bridge/local-index/inventory.ts';

/** Where a search in a bucket looks. */
export interface SearchRoute {
  source: 'local-index' | 's3-metadata' | 'live';
  /** Why it looks there, for the user. */
  reason: string;
  /** There is a Local Index, but it is too old to be used unasked. */
  staleIndexAvailable: boolean;
  /** The user may prefer a search of the bucket itself. */
  canSearchLive: boolean;
  /** Each search costs money, so it begins with Enter and not while somebody types. */
  requiresSubmit: boolean;
}

interface Sources {
  localIndex: LocalIndexStatus | undefined;
  metadata: S3MetadataStatus | undefined;
  /** What the user has chosen. */
  preferLive: boolean;
  allowStaleIndex: boolean;
}

/** Finds the cheapest source that the bucket has. */
export function chooseSearchSource({
  localIndex,
  metadata,
  preferLive,
  allowStaleIndex,
}: Sources): SearchRoute {
  const isFresh = coversBucket(localIndex) && localIndex.fresh;
  const isStale = coversBucket(localIndex) && !localIndex.fresh;
  const index = { source: 'local-index', canSearchLive: true, requiresSubmit: false } as const;
  const live = {
    source: 'live',
    canSearchLive: false,
    requiresSubmit: false,
    staleIndexAvailable: isStale,
  } as const;
  if (preferLive) return { ...live, reason: 'You chose to search live S3 instead of an index.' };
  if (isFresh)
    return {
      ...index,
      staleIndexAvailable: false,
      reason: 'A Local Index updated within the last 24 hours exists for this bucket.',
    };
  if (isStale && allowStaleIndex)
    return {
      ...index,
      staleIndexAvailable: true,
      reason: 'Using a Local Index older than 24 hours because you chose it.',
    };
  if (isMetadataTableActive(metadata))
    return {
      source: 's3-metadata',
      reason:
        "The bucket's S3 Metadata inventory table is active; AWS keeps it current within about an hour.",
      staleIndexAvailable: isStale,
      canSearchLive: true,
      requiresSubmit: true,
    };
  if (isStale)
    return {
      ...live,
      reason: 'The Local Index is older than 24 hours, so search lists the bucket live.',
    };
  return { ...live, reason: 'No Local Index or S3 Metadata table exists for this bucket.' };
}

/** Whether an index can answer for all of its bucket, and not only for what begins with a prefix. */
export function coversBucket(localIndex: LocalIndexStatus | undefined): localIndex is LocalIndexStatus {
  return localIndex?.indexed === true && !localIndex.prefix;
}

/** Whether the table with all objects of the bucket can be asked. */
export function isMetadataTableActive(metadata: S3MetadataStatus | undefined): boolean {
  const { configured, namespace, inventoryTable: table } = metadata ?? {};
  return Boolean(
    configured &&
      namespace &&
      table?.name &&
      !table.error &&
      table.status?.toUpperCase() === 'ACTIVE' &&
      table.state?.toUpperCase() !== 'DISABLED',
  );
}
