import { connectionKey } from '../../connections/index.ts';

interface Folder {
  bucketName: string;
  prefix: string;
}

/** The folders that the user has refreshed. */
const live = new Set<string>();

const idOf = ({ bucketName, prefix }: Folder) => JSON.stringify([connectionKey(), bucketName, prefix]);

/** Has a folder read from S3 from now on, and not from the local index: who refreshes it wants to see it as it is. */
export function listLive(folder: Folder): void {
  live.add(idOf(folder));
}

export const isListedLive = (folder: Folder): boolean => live.has(idOf(folder));

/** Whether a token leads to a page of the local index. */
export const isIndexToken = (token: string | null | undefined): boolean =>
  token?.startsWith('local-index:') ?? false;
