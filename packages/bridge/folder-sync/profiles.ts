import { ask, packed, reply, request } from '../declare.ts';
import type { Done } from '../failure.ts';
import type { FolderSyncProfile } from './profile.ts';

/** The signed-in account's profiles as they stand after a request. */
export interface SyncProfilesReply {
  profiles: FolderSyncProfile[];
  error?: string;
}

/** A profile as the account service knows it from another computer. */
export interface OtherDeviceProfile
  extends Pick<
    FolderSyncProfile,
    'localPath' | 'bucketName' | 's3Prefix' | 'region' | 'enabled' | 'autoSync'
  > {
  profileId: string;
  machineName: string;
  platform: string;
  lastSyncedAt: string | null;
  lastSyncStatus: string | null;
}

export interface OtherDevicesReply {
  /** False where no account service is set up: there is nothing to sign in to then. */
  available: boolean;
  signedIn: boolean;
  profiles: OtherDeviceProfile[];
  error?: string;
}

/** Folders that are kept in step with a bucket, by the ids of their profiles. */
export const profileRequests = {
  /** Answers null when the user has chosen none. */
  folderSyncSelectFolder: ask<{ path: string | null; error?: string }>('folderSync:selectFolder', 'reads'),
  folderSyncOpenLocalFolder: packed(
    'folderSync:openLocalFolder',
    'reads',
    (id: string) => ({ id }),
    reply<Done>(),
  ),
  folderSyncGetProfiles: ask<SyncProfilesReply>('folderSync:getProfiles', 'reads'),
  folderSyncSaveProfile: request<FolderSyncProfile, SyncProfilesReply>('folderSync:saveProfile', 'changes'),
  folderSyncDeleteProfile: packed(
    'folderSync:deleteProfile',
    'changes',
    (id: string) => ({ id }),
    reply<SyncProfilesReply>(),
  ),
  folderSyncToggleEnabled: packed(
    'folderSync:toggleEnabled',
    'changes',
    (id: string, enabled: boolean) => ({ id, enabled }),
    reply<SyncProfilesReply>(),
  ),
  folderSyncToggleAutoSync: packed(
    'folderSync:toggleAutoSync',
    'changes',
    (id: string, enabled: boolean) => ({ id, enabled }),
    reply<SyncProfilesReply>(),
  ),
  /** Keeps the interval when none is given. */
  folderSyncSetAutoPull: packed(
    'folderSync:setAutoPull',
    'changes',
    (id: string, enabled: boolean, intervalMs?: number) => ({ id, enabled, intervalMs }),
    reply<SyncProfilesReply>(),
  ),
  /** The profiles of an account on all its devices, as its service answers them. */
  folderSyncGetAllProfiles: packed(
    'folderSync:getAllProfiles',
    'reads',
    (email: string) => ({ email }),
    reply<{ profiles: Record<string, unknown>[]; error?: string }>(),
  ),
  /** The sync profiles of this account's other computers. */
  folderSyncGetOtherDeviceProfiles: ask<OtherDevicesReply>('folderSync:getOtherDeviceProfiles', 'reads'),
  /** `uncheckedIds` are the profiles whose folders may hold changes that no run has looked for yet. */
  folderSyncGetPollingModeProfiles: ask<{ profileIds: string[]; uncheckedIds: string[] }>(
    'folderSync:getPollingModeProfiles',
    'reads',
  ),
};
