import { lazy, Suspense, useEffect, useState } from 'react';
import { subscribeWindowEvent } from '../../window/index.ts';

const ExternalProtocolDialog = lazy(async () => ({
  default: (await import('./ExternalProtocolDialog.tsx')).ExternalProtocolDialog,
}));

/** Opens the dialog for SFTP, WebDAV and FTPS servers when any part of the window asks for it. Mounted once. */
export function ExternalProtocolHost() {
  const [isOpen, setOpen] = useState<boolean>();
  useEffect(() => subscribeWindowEvent('mirelo:open-external-protocol', () => setOpen(true)), []);
  // What was entered stays for the next time, but for the password.
  if (isOpen === undefined) return null;
  return (
    <Suspense>
      <ExternalProtocolDialog open={isOpen} onOpenChange={setOpen} />
    </Suspense>
  );
}
