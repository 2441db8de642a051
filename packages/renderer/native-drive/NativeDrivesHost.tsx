import { lazy, Suspense, useEffect, useState } from 'react';
import { freshToken, subscribeWindowEvent } from '../window/index.ts';
import type { DriveTarget } from './driveReview.ts';

const NativeDrivesDialog = lazy(async () => ({
  default: (await import('./NativeDrivesDialog.tsx')).NativeDrivesDialog,
}));

/** What the dialog was opened for. It stays while that fades. */
interface Opening {
  id: number;
  isOpen: boolean;
  target: DriveTarget | undefined;
}

/** Opens the drives of Finder and Explorer when any part of the window asks for them. Mounted once. */
export function NativeDrivesHost() {
  const [opening, setOpening] = useState<Opening>();
  useEffect(
    () =>
      subscribeWindowEvent('mirelo:open-native-drives', (target) =>
        setOpening({ id: freshToken(), isOpen: true, target }),
      ),
    [],
  );
  if (!opening) return null;
  const { id, isOpen, target } = opening;
  return (
    <Suspense>
      <NativeDrivesDialog
        key={id}
        open={isOpen}
        onOpenChange={(next) => setOpening({ ...opening, isOpen: next })}
        target={target}
      />
    </Suspense>
  );
}
