import { basename, join } from 'node:path';
import type { S3Client } from '@aws-sdk/client-s3';
import { headObject } from '../../s3/findObject.ts';
import type { Transfers } from '../../transfers/index.ts';
import type { InventoryManifest } from '../formats/readManifest.ts';

export type DataFile = InventoryManifest['files'][number];

interface FileSource {
  client: S3Client;
  bucket: string;
  fetcher: ReturnType<Transfers['openFetcher']>;
  folder: string;
}

/** Brings the files of a report into a folder, one after another. While one is read, the next is on its way. */
export async function* fetchDataFiles(
  files: readonly DataFile[],
  { client, bucket, fetcher, folder }: FileSource,
): AsyncGenerator<{ file: DataFile; path: string }> {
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
  for (let index = 1; ; index += 1) {
    const fetched = await coming;
    if (!fetched) return;
    coming = fetch(index);
    // It may fail before anybody waits for it.
    coming.catch(() => {});
    yield fetched;
  }
}
