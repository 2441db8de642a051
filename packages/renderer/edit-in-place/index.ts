export { editInPlaceStore } from './editInPlaceStore.ts';
export { useEditSessionSummary } from './useEditSessionSummary.ts';
