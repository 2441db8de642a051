/*
 * Turns loosely typed registry entries into the fixed set of fields shown for other computers.
 * Entries without a text machine id, or with this computer's own, are dropped. In the rest, a text
 * field of the wrong type becomes empty instead of failing the whole list.
 */
import type { OtherDeviceProfile } from '@corvane/bridge/folder-sync/profiles.ts';
import type { RegistryEntry } from './registryRequests.ts';

/** The profiles of all computers but this one, with what is shown of them. */
export function selectOtherDevices(
  entries: readonly RegistryEntry[],
  machineId: string,
): OtherDeviceProfile[] {
  // An entry that lacks both switches comes out enabled but without auto sync: one test rules out
  // only false, the other accepts only true.
  return entries
    .filter((entry) => textOf(entry.machineId) && entry.machineId !== machineId)
    .map((entry) => ({
      profileId: textOf(entry.profileId),
      machineName: textOf(entry.machineName) || 'Another device',
      platform: textOf(entry.platform),
      localPath: textOf(entry.localPath),
      bucketName: textOf(entry.bucketName),
      s3Prefix: textOf(entry.s3Prefix),
      region: textOf(entry.region),
      enabled: entry.enabled !== false,
      autoSync: entry.autoSync === true,
      lastSyncedAt: textOf(entry.lastSyncedAt) || null,
      lastSyncStatus: textOf(entry.lastSyncStatus) || null,
    }));
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
