import { useStore } from 'zustand';
import { credentialsStore } from './stores/credentialsStore.ts';

/** Whether the active connection is to AWS, and not to a compatible server. */
export const useIsAws = (): boolean => useStore(credentialsStore, ({ endpointUrl }) => !endpointUrl);
