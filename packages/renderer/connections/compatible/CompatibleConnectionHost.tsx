import { lazy, Suspense, useEffect, useState } from 'react';
import { subscribeWindowEvent } from '../../window/index.ts';
import type { SavedAccount } from '../stores/savedAccount.ts';

const CompatibleConnectionDialog = lazy(async () => ({
  default: (await import('./CompatibleConnectionDialog.tsx')).CompatibleConnectionDialog,
}));

/** Opens the connection to S3-compatible storage when any part of the window asks for it. Mounted once. */
export function CompatibleConnectionHost({ onConnected }: { onConnected: () => void }) {
  /** Undefined until it opens for the first time. What it was opened for stays while it fades. */
  const [request, setRequest] = useState<{ open: boolean; account: SavedAccount | undefined }>();
  useEffect(
    () =>
      subscribeWindowEvent('mirelo:open-compatible-connection', (detail) =>
        setRequest({ open: true, account: detail?.account as SavedAccount | undefined }),
      ),
    [],
  );
  if (!request) return null;
  const { open, account } = request;
  return (
    <Suspense>
      <CompatibleConnectionDialog
        key={account?.id}
        account={account}
        open={open}
        onOpenChange={(next) => setRequest({ open: next, account })}
        onConnected={onConnected}
      />
    </Suspense>
  );
}
