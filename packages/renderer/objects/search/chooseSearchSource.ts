import type { S3MetadataStatus } from '@corvane/bridge/bucket-settings/metadataTables.ts';

/** Where a search in a bucket looks. */
export interface SearchRoute {
  source: 's3-metadata' | 'live';
  /** Why it looks there, for the user. */
  reason: string;
  /** The user may prefer a search of the bucket itself. */
  canSearchLive: boolean;
  /** Each search costs money, so it begins with Enter and not while somebody types. */
  requiresSubmit: boolean;
}

interface Sources {
  metadata: S3MetadataStatus | undefined;
  preferLive: boolean;
}

/** Finds the cheapest source that the bucket has. */
export function chooseSearchSource({ metadata, preferLive }: Sources): SearchRoute {
  const live = { source: 'live', canSearchLive: false, requiresSubmit: false } as const;
  if (preferLive) return { ...live, reason: 'You chose to search live S3 instead of an index.' };
  if (isMetadataTableActive(metadata))
    return {
      source: 's3-metadata',
      reason:
        "The bucket's S3 Metadata inventory table is active; AWS keeps it current within about an hour.",
      canSearchLive: true,
      requiresSubmit: true,
    };
  return { ...live, reason: 'No S3 Metadata table exists for this bucket.' };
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
