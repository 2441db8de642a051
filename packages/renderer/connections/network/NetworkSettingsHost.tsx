/*
 * Listens for the window event that asks for the network settings and shows the dialog for it.
 * Each request gets a new token as the dialog's key, so the dialog starts with fresh state and
 * reads the settings again. Closing just sets `open` to false; the dialog stays mounted until the
 * next request replaces it.
 */
import { lazy, Suspense, useEffect, useState } from 'react';
import { freshToken, subscribeWindowEvent } from '../../window/index.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';

/**
 * `lazy` expects a default export, so the named one is wrapped.
 */
const NetworkSettingsDialog = lazy(async () => ({
  default: (await import('./NetworkSettingsDialog.tsx')).NetworkSettingsDialog,
}));

/** Opens the TLS and proxy settings when any part of the window asks for them. Mounted once. */
export function NetworkSettingsHost() {
  // Request 0 means that nobody has asked yet, so a token must never be 0.
  const [{ request, open, endpoint }, setRequest] = useState({ request: 0, open: false, endpoint: '' });
  useEffect(
    () =>
      subscribeWindowEvent('mirelo:open-network-settings', (detail) =>
        setRequest({
          request: freshToken(),
          open: true,
          endpoint: detail?.endpoint || credentialsStore.getState().endpointUrl || '',
        }),
      ),
    [],
  );
  // Until the first request nothing is rendered, and so the dialog's module is not loaded either.
  if (request === 0) return null;
  return (
    <Suspense>
      <NetworkSettingsDialog
        key={request}
        open={open}
        endpoint={endpoint}
        onClose={() => setRequest((current) => ({ ...current, open: false }))}
      />
    </Suspense>
  );
}
