import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { FolderSync } from 'lucide-react';
import { useState } from 'react';
import { WorkDialog } from '../ui/index.ts';
import type { BucketPlace } from './editor/profileForm.ts';
import { SyncProfileEditor } from './editor/SyncProfileEditor.tsx';
import { SyncProfileList } from './profiles/SyncProfileList.tsx';
import { FirstSyncPreviewDialog } from './runs/FirstSyncPreviewDialog.tsx';
import { usePulls } from './runs/usePulls.ts';
import { useSyncNow } from './runs/useSyncNow.ts';
import { useFolderSyncProfiles } from './useFolderSync.ts';

interface Props {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Where a new profile is likely meant to put its files. */
  place: BucketPlace;
  /** Begins with a new profile, whatever profiles there are. */
  isForNew: boolean;
}

type View = 'list' | 'new' | FolderSyncProfile;

/** Folders that are kept in step with a bucket: how they stand, and what they do. Mounted anew for each opening. */
export function FolderSyncDialog({ open, onOpenChange, place, isForNew }: Props) {
  const reading = useFolderSyncProfiles();
  const [chosen, setView] = useState<View | undefined>(isForNew ? 'new' : undefined);
  const hasNone = reading.isSuccess && reading.data.profiles.length === 0;
  // Who has no profile yet has come from a bucket to make one.
  const view = chosen ?? (hasNone && place.bucket ? 'new' : 'list');
  const sync = useSyncNow(open);
  const pulls = usePulls();
  const beginFirstRun = async (profile: FolderSyncProfile) => {
    const { initialSyncMode } = profile;
    const isPulled = initialSyncMode === 'push' || (await pulls.pull(profile));
    if (isPulled && initialSyncMode !== 'pull') await sync.run(profile);
  };
  return (
    <>
      <WorkDialog
        open={open}
        onOpenChange={onOpenChange}
        title={
          <>
            <FolderSync aria-hidden className="text-muted" />
            Folder Sync
          </>
        }
        description="Folders of this computer that are kept in step with a bucket."
      >
        {view === 'list' ? (
          <SyncProfileList
            reading={reading}
            sync={sync}
            pulls={pulls}
            onNew={() => setView('new')}
            onEdit={(profile) => setView(profile)}
          />
        ) : (
          <SyncProfileEditor
            profile={view === 'new' ? undefined : view}
            place={place}
            onLeave={() => setView('list')}
            onCreated={(profile) => {
              setView('list');
              void beginFirstRun(profile);
            }}
          />
        )}
      </WorkDialog>
      {open && <FirstSyncPreviewDialog sync={sync} />}
    </>
  );
}
