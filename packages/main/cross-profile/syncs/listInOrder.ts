import { compareKeys } from '../../s3/listing/compareKeys.ts';
import type { ListedObject } from '../../s3/listing/folderListing.ts';
import { listBehind } from '../../s3/listing/listBehind.ts';
import { invalidAnswer } from '../../s3/listing/refuseListing.ts';
import type { Side } from '../transferRun.ts';

/**
 * The objects of one side in the order of their keys, which are given without its prefix. Fails where the server lists them
 * otherwise or not to the end: an object that is only passed over must never seem to be missing.
 */
export async function* listInOrder({
  client,
  location: { bucket, prefix = '' },
}: Side): AsyncGenerator<ListedObject> {
  const folder = { Bucket: bucket, Prefix: prefix || undefined };
  const remedy = 'The two sides cannot be compared.';
  let last: string | undefined;
  for await (const page of listBehind(client, folder, undefined, remedy)) {
    for (const object of page) {
      const key = object.key.slice(prefix.length);
      if (last !== undefined && compareKeys(last, key) >= 0)
        throw invalidAnswer(
          'The server does not list objects in the order of their keys, so the two sides cannot be compared.',
        );
      last = key;
      // The folder's own marker is no part of what is in it.
      if (key !== '') yield { ...object, key };
    }
  }
}
