import { compareKeys } from '../../s3/listing/compareKeys.ts';
import type { ListedObject } from '../../s3/listing/folderListing.ts';
import type { SharedObject } from './sides.ts';

/** What the two sides have under one key; at least one of them has something. */
export type Pair =
  | SharedObject
  | { source: ListedObject; destination?: undefined }
  | { source?: undefined; destination: ListedObject };

/** Goes through both sides together, in the order of their keys. */
export async function* pairUp(
  sourceObjects: AsyncIterator<ListedObject, void>,
  destinationObjects: AsyncIterator<ListedObject, void>,
): AsyncGenerator<Pair> {
  let [{ value: source }, { value: destination }] = await Promise.all([
    sourceObjects.next(),
    destinationObjects.next(),
  ]);
  while (source || destination) {
    const order = source && destination ? compareKeys(source.key, destination.key) : source ? -1 : 1;
    yield {
      ...(order <= 0 && { source }),
      ...(order >= 0 && { destination }),
    } as Pair;
    if (order <= 0) source = (await sourceObjects.next()).value;
    if (order >= 0) destination = (await destinationObjects.next()).value;
  }
}
