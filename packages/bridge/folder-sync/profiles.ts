import { ask, packed, reply, request } from '../declare.ts';
import type { FolderSyncProfile } from './profile.ts';

/** The signed-in account's profiles as they stand after a request. */
interface Profiles {
  profiles: FolderSyncProfile[];
  error?: string;
}

/** Folders that are kept in step with a bucket, by the ids of their profiles. */
export const profileRequests = {
  folderSyncSelectFolder: ask('folderSync:selectFolder', 'reads'),
  folderSyncOpenLocalFolder: packed('folderSync:openLocalFolder', 'reads', (id: string) => ({ id })),
  folderSyncGetProfiles: ask<Profiles>('folderSync:getProfiles', 'reads'),
  folderSyncSaveProfile: request<FolderSyncProfile, Profiles>('folderSync:saveProfile', 'changes'),
  folderSyncDeleteProfile: packed(
    'folderSync:deleteProfile',
    'changes',
    (id: string) => ({ id }),
    reply<Profiles>(),
  ),
  folderSyncToggleEnabled: packed(
    'folderSync:toggleEnabled',
    'changes',
    (id: string, enabled: boolean) => ({ id, enabled }),
    reply<Profiles>(),
  ),
  folderSyncToggleAutoSync: packed(
    'folderSync:toggleAutoSync',
    'changes',
    (id: string, enabled: boolean) => ({ id, enabled }),
    reply<Profiles>(),
  ),
  /** Keeps the interval when none is given. */
  folderSyncSetAutoPull: packed(
    'folderSync:setAutoPull',
    'changes',
    (id: string, enabled: boolean, intervalMs?: number) => ({ id, enabled, intervalMs }),
    reply<Profiles>(),
  ),
  /** The profiles of an account on all its devices. */
  folderSyncGetAllProfiles: packed('folderSync:getAllProfiles', 'reads', (email: string) => ({ email })),
  folderSyncGetOtherDeviceProfiles: ask('folderSync:getOtherDeviceProfiles', 'reads'),
  folderSyncGetPollingModeProfiles: ask<{ profileIds: string[] }>(
    'folderSync:getPollingModeProfiles',
    'reads',
  ),
};
