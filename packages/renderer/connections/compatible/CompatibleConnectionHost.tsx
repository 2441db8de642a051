import { lazy, Suspense, useEffect, useState } from 'react';
import { subscribeWindowEvent } from '../../window/index.ts';

const CompatibleConnectionDialog = lazy(async () => ({
  default: (await import('./CompatibleConnectionDialog.tsx')).CompatibleConnectionDialog,
}));

/** Opens the connection to S3-compatible storage when any part of the window asks for it. Mounted once. */
export function CompatibleConnectionHost({ onConnected }: { onConnected: () => void }) {
  /** Undefined until it opens for the first time. */
  const [open, setOpen] = useState<boolean>();
  useEffect(() => subscribeWindowEvent('mirelo:open-compatible-connection', () => setOpen(true)), []);
  if (open === undefined) return null;
  return (
    <Suspense>
      <CompatibleConnectionDialog open={open} onOpenChange={setOpen} onConnected={onConnected} />
    </Suspense>
  );
}
