import { resolve } from 'node:path';

/**
 * The key of an upload's row in the journal. It is stored, so it never changes form. Each part comes with its length, as
 * any of them may contain a colon.
 */
export function makeUploadStateKey(bucketName: string, s3Key: string, filePath: string): string {
  return [bucketName, s3Key, resolve(filePath)].map((part) => `${part.length}:${part}`).join('');
}
