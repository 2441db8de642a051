export { editInPlaceStore } from './editInPlaceStore.ts';
export { LocalObjectProxy } from './object-proxy/LocalObjectProxy.tsx';
export { useEditSessionSummary } from './useEditSessionSummary.ts';
