import type { ObjectListItem } from '../../window/index.ts';

/** A thumbnail's id. A changed object has another one, and so a new thumbnail. */
export function thumbnailKey(
  bucketName: string,
  { key, size, lastModified }: Pick<ObjectListItem, 'key' | 'size' | 'lastModified'>,
): string {
  return JSON.stringify([bucketName, key, size ?? null, lastModified?.getTime() ?? '']);
}

/** The object that a thumbnail's id names. */
export function parseThumbnailKey(id: string): { bucketName: string; key: string } {
  const [bucketName, key] = JSON.parse(id) as [string, string];
  return { bucketName, key };
}
