export { editInPlaceStore } from './editInPlaceStore.ts';
export { useEditInPlaceOpening } from './useEditInPlaceOpening.ts';
export { useEditSessionSummary } from './useEditSessionSummary.ts';
