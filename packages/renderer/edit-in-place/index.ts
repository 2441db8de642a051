export { askAboutConflict, editInPlaceStore } from './editInPlaceStore.ts';
export { LocalObjectProxy } from './object-proxy/LocalObjectProxy.tsx';
export { useLocalProxy } from './object-proxy/useLocalProxy.ts';
export { EditInPlaceEventHost } from './sessions/EditInPlaceEventHost.tsx';
export { EditSessionsStrip } from './sessions/EditSessionsStrip.tsx';
export { useResumeEditSession } from './sessions/useSessionRequest.ts';
export { useEditSessionSummary } from './useEditSessionSummary.ts';
