import type { ListedVersions } from './VersionRecovery.tsx';

/** Asks what S3 keeps of a file. The reply says why it could not be told. */
export async function listVersions(
  profileId: string,
  relPath: string,
  onListed: (listed: ListedVersions) => void,
) {
  const reply = await api.folderSyncListFileVersions(profileId, relPath, 20);
  if (reply.ok) onListed({ relPath, versions: reply.versions });
  return reply;
}
