import type { ListObjectsV2CommandOutput } from '@aws-sdk/client-s3';
import { everyPage } from './everyPage.ts';

export interface ListedObject {
  key: string;
  size: number;
  storageClass: string;
  eTag: string | undefined;
  lastModified: Date | undefined;
}

/** All objects of a folder, page by page. `list` asks for the first page, or for the one that a token names. */
export class FolderListing implements AsyncIterable<ListedObject[]> {
  /** Whether the server has stopped before the end: it says that there are more, but not how to get them. */
  isCutShort = false;
  readonly #list: (token?: string) => Promise<ListObjectsV2CommandOutput>;

  constructor(list: (token?: string) => Promise<ListObjectsV2CommandOutput>) {
    this.#list = list;
  }

  [Symbol.asyncIterator](): AsyncGenerator<ListedObject[]> {
    return everyPage(async (token?: string) => {
      const { Contents = [], IsTruncated, NextContinuationToken: next } = await this.#list(token);
      this.isCutShort = IsTruncated === true && !next;
      const entries = Contents.map(
        ({ Key = '', Size = 0, StorageClass = 'STANDARD', ETag, LastModified }) => ({
          key: Key,
          size: Size,
          storageClass: StorageClass,
          eTag: ETag,
          lastModified: LastModified,
        }),
      );
      return { entries, next };
    });
  }
}
