import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { deviceStorage } from '../../web-storage/deviceStorage.ts';

/** How a profile uses Athena. */
export interface AthenaConfig {
  workGroup: string;
  /** Where results are written; empty where the workgroup says it. */
  resultLocation: string;
  database: string;
  catalog: string;
}

interface AthenaWorkbench {
  configs: Readonly<Record<string, AthenaConfig>>;
  getConfig(profileName: string): AthenaConfig;
  setConfig(profileName: string, changed: Partial<AthenaConfig>): void;
}

const defaults: AthenaConfig = {
  workGroup: 'primary',
  resultLocation: '',
  database: 'default',
  catalog: 'AwsDataCatalog',
};

/** What the user has set for queries, by profile, kept on this device. */
export const athenaWorkbenchStore = createStore<AthenaWorkbench>()(
  persist(
    (set, get) => ({
      configs: {},
      getConfig(profileName) {
        const { configs } = get();
        return (Object.hasOwn(configs, profileName) && configs[profileName]) || defaults;
      },
      setConfig: (profileName, changed) =>
        set({
          configs: { ...get().configs, [profileName]: { ...get().getConfig(profileName), ...changed } },
        }),
    }),
    {
      name: 'athena-workbench',
      storage: deviceStorage(),
      partialize: ({ configs }) => ({ configs }),
    },
  ),
);
