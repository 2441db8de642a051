export { editInPlaceStore } from './editInPlaceStore.ts';
export { LocalObjectProxy } from './object-proxy/LocalObjectProxy.tsx';
export { useLocalProxy } from './object-proxy/useLocalProxy.ts';
export { useEditSessionSummary } from './useEditSessionSummary.ts';
