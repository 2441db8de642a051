import { basename, join } from 'node:path';
import { headObject } from '../../s3/findObject.ts';
import type { InventoryManifest } from '../formats/readManifest.ts';
import type { IngestServices } from './ingestServices.ts';

export type DataFile = InventoryManifest['files'][number];

interface FileSource extends Pick<IngestServices, 'client' | 'openFetcher' | 'signal'> {
  bucket: string;
  /** Where the files are put. */
  folder: string;
}

/** Brings the files of a report into a folder, one after another. While one is read, the next is on its way. */
export async function* fetchDataFiles(
  files: readonly DataFile[],
  { client, openFetcher, signal, bucket, folder }: FileSource,
): AsyncGenerator<{ file: DataFile; path: string }> {
  const end = new AbortController();
  const fetcher = openFetcher(AbortSignal.any([signal, end.signal]));
  const fetch = async (index: number) => {
    const file = files[index];
    if (!file) return undefined;
    const { ContentLength: size = file.size, ETag: eTag } = await headObject(client, bucket, file.key);
    // Two may have the same name, in different folders.
    const path = join(folder, `${index}-${basename(file.key).slice(-100)}`);
    await fetcher.fetch({ bucket, key: file.key, size, eTag, finalPath: path });
    return { file, path };
  };
  let coming = fetch(0);
  try {
    for (let index = 1; ; index += 1) {
      const fetched = await coming;
      if (!fetched) return;
      coming = fetch(index);
      // It may fail before anybody waits for it.
      coming.catch(() => {});
      yield fetched;
    }
  } finally {
    // When a file cannot be read, nobody needs the next.
    end.abort();
    await coming.catch(() => {});
    await fetcher.close();
  }
}
