import { sendWindowEvent } from './windowEvents.ts';

/** Shows the Transfers panel. */
export function openTransfersPanel(): void {
  sendWindowEvent('mirelo:open-transfers');
}
