import { sendWindowEvent } from '../window/index.ts';

/** Shows the Transfers panel. */
export function openTransfersPanel(): void {
  sendWindowEvent('mirelo:open-transfers');
}
