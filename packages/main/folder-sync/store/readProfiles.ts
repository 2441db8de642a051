/*
 * Turns the stored JSON text into profiles, whichever of two layouts it has. Entries of the
 * earlier layout are first brought into the present shape, then all pass the same check and have
 * their prefix made canonical. A bad entry costs only itself and a warning, while a text without
 * any usable entry throws.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { canonicalizeS3Prefix } from './canonicalizeS3Prefix.ts';

/** The profiles that a stored text holds, without those that are damaged. Fails when it holds no such list. */
export function readProfiles(text: string): FolderSyncProfile[] {
  const root: unknown = JSON.parse(text);
  if (!isRecord(root)) throw new Error('The file holds no profiles.');
  // The present layout maps ids to profiles, so a profile could itself be stored under the key
  // "profiles". It has an `id` of its own, which a map of profiles normally lacks.
  const isEarlier = isRecord(root.profiles) && !('id' in root.profiles);
  const entries = Object.entries(isEarlier ? (root.profiles as object) : root);
  const profiles = entries.flatMap(([key, entry]) => {
    const profile = isEarlier && isRecord(entry) ? fromEarlier(entry) : entry;
    if (isProfile(profile)) {
      const s3Prefix = canonicalizeS3Prefix(profile.s3Prefix);
      // A prefix that has no canonical form falls through to the warning, like a failed check.
      if (s3Prefix !== null) return [{ ...profile, s3Prefix }];
    }
    console.warn(`[folderSync] Skipping invalid profile entry: ${key}`);
    return [];
  });
  // `{}` is a valid empty list. Were damaged entries to give one too, the next save would write
  // over them.
  if (entries.length > 0 && profiles.length === 0) throw new Error('The file holds no valid profile.');
  return profiles;
}

function isProfile(entry: unknown): entry is FolderSyncProfile {
  return (
    isRecord(entry) &&
    [entry.id, entry.localPath, entry.bucketName].every((value) => typeof value === 'string' && value !== '')
  );
}

/** Earlier versions kept profiles beside their caches in one file, with fewer fields. */
function fromEarlier(entry: Record<string, unknown>): Record<string, unknown> {
  // An empty name becomes "Untitled", but `??` keeps a stored false: `autoSyncEnabled` false
  // beside `autoSync` true gives false.
  const { id, name, localPath, bucketName, s3Prefix, region, enabled, excludePatterns } = entry;
  return {
    id,
    name: name || 'Untitled',
    localPath,
    bucketName,
    s3Prefix: s3Prefix ?? '',
    region: region ?? '',
    enabled: enabled ?? true,
    autoSync: entry.autoSyncEnabled ?? entry.autoSync ?? false,
    excludePatterns: excludePatterns ?? [],
    lastSyncAt: entry.lastSyncAt ?? null,
    lastSyncStatus: null,
    lastSyncError: null,
    ...(entry.accountIdentifier ? { accountIdentifier: entry.accountIdentifier } : {}),
    createdAt: entry.createdAt ?? new Date().toISOString(),
  };
}
