import { describe, type Person } from './person.ts';
import { bucket } from './places.ts';

/** Moves all objects of the bucket to another storage class, for which each is written anew. */
export async function changeClass({ api, lots, storage }: Person): Promise<string> {
  const storageClass = lots.pick(['STANDARD', 'STANDARD_IA']);
  const reply = await api.updateBucketStorageClass(bucket, storageClass);
  return `moves ${storage.name} to ${storageClass}: ${describe(reply)}`;
}
