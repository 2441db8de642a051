import { lazy, Suspense, useEffect, useEffectEvent, useState } from 'react';
import { useConnectionKey } from '../connections/index.ts';
import { freshToken, subscribeWindowEvent } from '../window/index.ts';
import type { BucketPlace } from './editor/profileForm.ts';
import { useFolderSyncEvents } from './useFolderSyncEvents.ts';

const FolderSyncDialog = lazy(async () => ({
  default: (await import('./FolderSyncDialog.tsx')).FolderSyncDialog,
}));

/** What the dialog was opened for. It stays while that fades. */
interface Opening {
  id: number;
  isOpen: boolean;
  connection: string;
  place: BucketPlace;
  isForNew: boolean;
}

/** Opens Folder Sync when any part of the window asks for it, and follows its runs. Mounted once. */
export function FolderSyncHost({ shown }: { shown: BucketPlace }) {
  useFolderSyncEvents();
  const { connection } = useConnectionKey();
  const [opening, setOpening] = useState<Opening>();
  const open = useEffectEvent((place: BucketPlace | undefined) =>
    setOpening({
      id: freshToken(),
      isOpen: true,
      connection,
      place: place ?? shown,
      isForNew: place !== undefined,
    }),
  );
  useEffect(() => subscribeWindowEvent('mirelo:open-folder-sync', open), []);
  if (!opening) return null;
  const { id, isOpen, place, isForNew } = opening;
  return (
    <Suspense>
      <FolderSyncDialog
        key={id}
        // Another account has other profiles.
        open={isOpen && opening.connection === connection}
        onOpenChange={(next) => setOpening({ ...opening, isOpen: next })}
        place={place}
        isForNew={isForNew}
      />
    </Suspense>
  );
}
