import { useStore } from 'zustand';
import { useConnectionKey } from './stores/connectionKey.ts';
import { credentialsStore } from './stores/credentialsStore.ts';

/**
 * The Region that listings are cached under: the selected one, or else the connection's own. Who asks is drawn anew
 * when the connection changes as well, since the cached listings go with it.
 */
export function useEffectiveRegion(): string {
  const { region } = useConnectionKey();
  const ofConnection = useStore(credentialsStore, (state) => state.region);
  return region || ofConnection;
}
