import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { isInside } from '../../disk/isInside.ts';
import { folderPlace } from './folderPlace.ts';

export interface Overlap {
  /** Which side is in the way: the folders, or the places in the bucket. */
  kind: 'local' | 'remote';
  /** The profile that is in the way. */
  profile: FolderSyncProfile;
  /** Whether both are the same place, and not one inside the other. */
  exact: boolean;
}

type Synced = Pick<FolderSyncProfile, 'id' | 'localPath' | 'bucketName' | 's3Prefix'>;

/** The first enabled profile of the same account that syncs the same folder or prefix, or one inside or around it. */
export async function findOverlap(
  profile: Synced,
  profiles: readonly FolderSyncProfile[],
): Promise<Overlap | undefined> {
  const others = profiles.filter(({ id, enabled }) => enabled && id !== profile.id);
  // Side by side: each may be on a drive that does not answer.
  const [place, ...places] = await Promise.all(
    [profile, ...others].map(({ localPath }) => folderPlace(localPath)),
  );
  const prefix = prefixOf(profile);
  for (const [index, other] of others.entries()) {
    const otherPlace = places[index]!;
    if (overlap(place!, otherPlace)) return { kind: 'local', profile: other, exact: place === otherPlace };
    // A bucket is in one Region only, whatever a profile calls that.
    const otherPrefix = prefixOf(other);
    if (other.bucketName === profile.bucketName && overlap(prefix, otherPrefix, '/')) {
      return { kind: 'remote', profile: other, exact: prefix === otherPrefix };
    }
  }
  return undefined;
}

const prefixOf = ({ s3Prefix }: Synced) => `/${s3Prefix}`;

/** Whether two places are the same, or one lies in the other. */
function overlap(one: string, other: string, separator?: string): boolean {
  return one === other || isInside(one, other, separator) || isInside(other, one, separator);
}
