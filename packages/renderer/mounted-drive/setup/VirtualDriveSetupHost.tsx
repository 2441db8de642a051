import { lazy, Suspense, useEffect, useState } from 'react';
import { freshToken, subscribeWindowEvent } from '../../window/index.ts';

const VirtualDriveSetupDialog = lazy(async () => ({
  default: (await import('./VirtualDriveSetupDialog.tsx')).VirtualDriveSetupDialog,
}));

/** Shows what drives need on this computer when any part of the window asks for that. Mounted once. */
export function VirtualDriveSetupHost() {
  const [{ request, isOpen }, setState] = useState({ request: 0, isOpen: false });
  useEffect(
    () =>
      subscribeWindowEvent('mirelo:open-virtual-drive-setup', () =>
        setState({ request: freshToken(), isOpen: true }),
      ),
    [],
  );
  if (request === 0) return null;
  return (
    <Suspense>
      <VirtualDriveSetupDialog
        key={request}
        open={isOpen}
        onOpenChange={(open) => setState((state) => ({ ...state, isOpen: open }))}
      />
    </Suspense>
  );
}
