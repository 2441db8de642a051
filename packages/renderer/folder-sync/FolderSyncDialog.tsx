import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { FolderSync } from 'lucide-react';
import { useRef, useState } from 'react';
import {
  Dialog,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogHeader,
} from '../ui/index.ts';
import type { BucketPlace } from './editor/profileForm.ts';
import { SyncProfileEditor } from './editor/SyncProfileEditor.tsx';
import { SyncProfileList } from './profiles/SyncProfileList.tsx';
import { FirstSyncPreviewDialog } from './runs/FirstSyncPreviewDialog.tsx';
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

/** Folders that keep a copy of their own in a bucket: how they stand, and what they do. Mounted anew for each opening. */
export function FolderSyncDialog({ open, onOpenChange, place, isForNew }: Props) {
  const content = useRef<HTMLDivElement>(null);
  const reading = useFolderSyncProfiles();
  const [chosen, setView] = useState<View | undefined>(isForNew ? 'new' : undefined);
  const hasNone = reading.isSuccess && reading.data.profiles.length === 0;
  // Who has no profile yet has come from a bucket to make one.
  const view = chosen ?? (hasNone && place.bucket ? 'new' : 'list');
  const sync = useSyncNow();
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <FramedDialogContent
        ref={content}
        className="dialog-tall max-w-3xl"
        // A click beside it would lose what is being filled in.
        onInteractOutside={(event) => {
          if (content.current?.querySelector('[data-unsaved]')) event.preventDefault();
        }}
      >
        <FramedDialogHeader>
          <DialogTitle>
            <FolderSync aria-hidden className="text-muted" />
            Folder Sync
          </DialogTitle>
          <DialogDescription className="[@media(height<700px)]:sr-only">
            Folders of this computer that keep a copy of their own in a bucket.
          </DialogDescription>
        </FramedDialogHeader>
        {view === 'list' ? (
          <SyncProfileList
            reading={reading}
            sync={sync}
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
              void sync.run(profile);
            }}
          />
        )}
      </FramedDialogContent>
      {open && <FirstSyncPreviewDialog sync={sync} />}
    </Dialog>
  );
}
