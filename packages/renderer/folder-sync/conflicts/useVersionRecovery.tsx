import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { useState } from 'react';
import { type ListedVersions, VersionRecovery } from './VersionRecovery.tsx';

/** Shows what S3 keeps of a file of a profile, when asked to. The dialog is still drawn while it fades. */
export function useVersionRecovery(profile: FolderSyncProfile) {
  const [listed, setListed] = useState<{ shown: ListedVersions; isOpen: boolean }>();
  return {
    showVersions: (shown: ListedVersions) => setListed({ shown, isOpen: true }),
    dialog: listed && (
      <VersionRecovery
        listed={listed.shown}
        profile={profile}
        open={listed.isOpen}
        onClose={() => setListed({ ...listed, isOpen: false })}
      />
    ),
  };
}
