import { useStore } from 'zustand';
import { credentialsStore } from './stores/credentialsStore.ts';
import { useEffectiveRegion } from './useEffectiveRegion.ts';

/** The Region whose AWS prices hold here; empty on a compatible server, which may be named after one as well. */
export function usePricedRegion(): string {
  const region = useEffectiveRegion();
  const isAws = useStore(credentialsStore, ({ endpointUrl }) => !endpointUrl);
  return isAws ? region : '';
}
