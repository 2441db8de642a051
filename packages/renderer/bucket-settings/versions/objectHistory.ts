import type { DeleteMarker, VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';

/** What an object becomes when its latest version or delete marker goes; missing if it is deleted then, or unknown. */
export function versionBefore({ versions, deleteMarkers }: VersionPage, latest: DeleteMarker) {
  // The newest come first.
  const version = versions.find(isOther(latest));
  const marker = deleteMarkers.find(isOther(latest));
  return marker && version && timeOf(marker) >= timeOf(version) ? undefined : version;
}

/** Whether an object is back once this delete marker goes. */
export function hidesObject(page: VersionPage, marker: DeleteMarker): boolean {
  return !!marker.isLatest && !!versionBefore(page, marker);
}

/** Whether nothing is left of an object once this version goes. */
export function isOnlyVersion({ versions, isTruncated, nextKeyMarker }: VersionPage, version: DeleteMarker) {
  const mayHaveMore = isTruncated && nextKeyMarker === version.key;
  return !mayHaveMore && !versions.some(isOther(version));
}

const isOther =
  ({ key, versionId }: DeleteMarker) =>
  (other: DeleteMarker) =>
    other.key === key && other.versionId !== versionId;

const timeOf = ({ lastModified = '' }: DeleteMarker) => lastModified;
