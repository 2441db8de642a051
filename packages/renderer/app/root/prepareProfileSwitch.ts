import { confirmDiscardInspectorChanges } from '../../window/index.ts';
import { endBusy, showBusy } from './busy.ts';

const patience = 2_000;

/**
 * Told with true before the session changes, and with false when that is over: meanwhile the window takes no input,
 * and what still runs under the old identity is stopped first. Answers false when the user kept unsaved edits instead.
 */
export async function prepareProfileSwitch(begins: boolean): Promise<boolean> {
  if (begins) {
    if (!(await confirmDiscardInspectorChanges())) return false;
    showBusy('Switching profile...');
    await stopTransfers();
  } else endBusy();
  return true;
}

async function stopTransfers(): Promise<void> {
  const stopped = Promise.allSettled([api.cancelAllUploads(), api.folderSyncCancelAllSyncs()]);
  const late = new Promise<[]>((resolve) => setTimeout(resolve, patience, []));
  for (const result of await Promise.race([stopped, late]))
    if (result.status === 'rejected') console.warn('[App] Could not stop transfers:', result.reason);
}
