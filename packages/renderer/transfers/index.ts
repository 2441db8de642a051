export { openTransfersPanel } from './openTransfersPanel.ts';
export { type TransfersSummary, transfersPanelStore } from './transfersPanelStore.ts';
