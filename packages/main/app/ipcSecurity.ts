import type { Frame, Page, RequestEvent, RequestRegistry, ShellWindow } from '@corvane/shell';

/** Why a request's sender is not trusted. */
type SenderRejection =
  | 'no-main-window'
  | 'other-web-contents'
  | 'no-sender-frame'
  | 'child-frame'
  | 'detached-frame'
  | 'other-frame';

type Sender = { readonly page: Page; readonly frame: Frame | null };

/**
 * Tells why a request does not come from the main window's own document, or null when it does. Pages and frames
 * are compared by identity, never by address.
 */
export function ipcSenderRejection(
  sender: Sender | null,
  mainWindow: Pick<ShellWindow, 'page' | 'isDestroyed'> | null,
): SenderRejection | null {
  if (!sender || !mainWindow || mainWindow.isDestroyed) return 'no-main-window';
  const { page, frame } = sender;
  if (page !== mainWindow.page) return 'other-web-contents';
  if (!frame) return 'no-sender-frame';
  if (frame === page.mainFrame) return null;
  if (frame.parent) return 'child-frame';
  return frame.detached ? 'detached-frame' : 'other-frame';
}

/** Whether a request comes from the main window's own document. */
export function isTrustedIpcSender(...sender: Parameters<typeof ipcSenderRejection>): boolean {
  return ipcSenderRejection(...sender) === null;
}

const guarded = new WeakSet<RequestRegistry>();

/** Lets every handler that is registered from now on answer only the main window's own document. */
export function installTrustedIpcGuard(ipc: RequestRegistry, getMainWindow: () => ShellWindow | null): void {
  if (guarded.has(ipc)) return;
  guarded.add(ipc);
  const register = ipc.handle;
  ipc.handle = (channel, handler) =>
    register(channel, (event: RequestEvent, input) => {
      const rejection = ipcSenderRejection(event, getMainWindow());
      if (!rejection) return handler(event, input);
      console.warn(`[ipcSecurity] Rejected untrusted IPC sender for ${channel}: ${rejection}`);
      throw new Error('Untrusted IPC sender');
    });
}
