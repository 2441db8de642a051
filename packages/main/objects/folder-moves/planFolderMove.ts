import type { S3Client } from '@aws-sdk/client-s3';
import type { FolderMovePlan, FolderMovePlanRequest } from '@corvane/bridge/objects/folderMovePlan.ts';

/** Finds out what a move would do. `client` is asked anew before each request; `onPage` hears how much was counted. */
export async function planFolderMove(
  _client: () => S3Client,
  _request: FolderMovePlanRequest,
  _onPage: (counted: { scannedObjects: number; scannedBytes: number }) => void,
): Promise<Omit<FolderMovePlan, 'id' | 'region'>> {
  throw new Error('Not built yet.');
}
