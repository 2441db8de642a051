import { useStore } from 'zustand';
import { credentialsStore, useEffectiveRegion } from '../../connections/index.ts';
import { type AthenaConfig, athenaWorkbenchStore } from './athenaWorkbenchStore.ts';

/** How the active profile uses Athena, the Region in which it asks, and a function that changes some of it. */
export function useAthenaConfig() {
  const profileName = useStore(credentialsStore, (connection) => connection.profileName);
  const config = useStore(athenaWorkbenchStore, ({ getConfig }) => getConfig(profileName));
  const region = useEffectiveRegion() || 'us-east-1';
  return {
    ...config,
    region,
    change: (changed: Partial<AthenaConfig>) =>
      athenaWorkbenchStore.getState().setConfig(profileName, changed),
  };
}
