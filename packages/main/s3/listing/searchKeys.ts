import type { ListObjectsV2CommandOutput } from '@aws-sdk/client-s3';

interface FoundKey {
  key: string;
  /** In bytes. */
  size: number;
  /** ISO 8601; empty when it is not known. */
  lastModified: string;
}

interface SearchedPage {
  hits: FoundKey[];
  /** How many objects were looked at for the hits. */
  scanned: number;
  hasMore: boolean;
}

/**
 * Goes through a listing and tells of each page which keys contain a text, whatever its case, and however its accents are
 * written: a Mac does so in another way. `list` asks for the first page, or for the one that a token names, and only when the
 * page before was not enough.
 */
export async function* searchKeys(
  list: (token?: string) => Promise<ListObjectsV2CommandOutput>,
  text: string,
): AsyncGenerator<SearchedPage> {
  const wanted = fold(text);
  let next: string | undefined;
  do {
    const { Contents = [], NextContinuationToken } = await list(next);
    next = NextContinuationToken;
    const hits = Contents.filter(({ Key = '' }) => fold(Key).includes(wanted)).map(
      ({ Key = '', Size = 0, LastModified }) => ({
        key: Key,
        size: Size,
        lastModified: LastModified?.toISOString() ?? '',
      }),
    );
    yield { hits, scanned: Contents.length, hasMore: next !== undefined };
  } while (next);
}

const fold = (text: string) => text.normalize().toLowerCase();
