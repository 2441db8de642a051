import type { QueryKey } from '@tanstack/react-query';

/**
 * What the keys of cached answers begin with that are old once an object has a new version; without a key, of all objects
 * in the bucket. The listings are not among them.
 */
export function newestVersionKeys({ bucketName, key }: { bucketName: string; key?: string }): QueryKey[] {
  const object = key === undefined ? [bucketName] : [bucketName, key];
  return [
    ['objectMetadata', ...object],
    ['objectVersions', bucketName],
    ['timeTravel', bucketName],
    // A copy may have lost these.
    ['objectTagging', ...object],
    ['objectAnnotations', ...object],
    ['glacier-status', ...object],
    ['previewObject', ...object],
  ];
}
