export { openTransfersPanel } from './openTransfersPanel.ts';
export { transfersPanelStore } from './transfersPanelStore.ts';
