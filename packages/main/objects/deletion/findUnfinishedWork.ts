import type { SignedIn } from '../../connections/index.ts';
import { placeOf } from '../../s3/places/jobPlaces.ts';
import { findMeeting, type KnowsJobs, type Undertaking } from '../../s3/places/refuseMeeting.ts';

export interface DeletionServices extends SignedIn {
  work: KnowsJobs;
}

interface Deletion {
  bucketName: string;
  keys: readonly string[];
  prefixes: readonly string[];
}

/** Why a deletion would be refused, before the user agrees to it. */
export async function findUnfinishedWork(
  services: DeletionServices,
  { bucketName, keys, prefixes }: Deletion,
): Promise<{ reason: string | undefined }> {
  const files = deletionOfFiles(services, bucketName, keys);
  const folders = deletionOfFolders(services, bucketName, prefixes);
  const reason = await findMeeting(services.work, folders);
  return { reason: reason ?? (await findMeeting(services.work, files)) };
}

/** Files can go from a folder that is copied, and from one that was moved as far as possible: users know what is in them. */
export function deletionOfFiles(
  services: DeletionServices,
  bucketName: string,
  keys: readonly string[],
): Undertaking {
  return { takes: [placeOf(services, bucketName, '', keys)] };
}

export function deletionOfFolders(
  services: DeletionServices,
  bucketName: string,
  prefixes: readonly string[],
): Undertaking {
  return { takes: prefixes.map((prefix) => placeOf(services, bucketName, prefix)), empties: true };
}
