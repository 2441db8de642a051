import { confirmDiscardInspectorChanges } from '../inspector/confirmDiscardInspectorChanges.ts';
import { busyStore, endBusy, showBusy } from './busy.ts';
import { moveTo } from './navigation.ts';

const patience = 2_000;

/**
 * Told with true before the session changes, and with false when that is over: meanwhile the window takes no input,
 * and what still runs under the old identity is stopped first.
 */
export async function prepareProfileSwitch(
  begins = busyStore.getState().message === undefined,
): Promise<void> {
  if (!begins) {
    endBusy();
    return;
  }
  const free = await confirmDiscardInspectorChanges();
  showBusy('Switching profile...');
  await stopTransfers();
  if (free) moveTo(undefined);
}

async function stopTransfers(): Promise<void> {
  const stopped = Promise.allSettled([api.cancelAllUploads(), api.folderSyncCancelAllSyncs()]);
  const late = new Promise<[]>((resolve) => setTimeout(resolve, patience, []));
  for (const result of await Promise.race([stopped, late]))
    if (result.status === 'rejected') console.warn('[App] Could not stop transfers:', result.reason);
}
