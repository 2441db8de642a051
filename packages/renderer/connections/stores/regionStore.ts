import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { deviceStorage } from '../../web-storage/deviceStorage.ts';

interface RegionState {
  /** Its code, such as "eu-west-1"; empty while none is selected. */
  region: string;
  setRegion(region: string): void;
  resetRegion(): void;
}

/** The Region that the user works in. */
export const regionStore = createStore<RegionState>()(
  persist(
    (set, get) => ({
      region: '',
      setRegion(region) {
        if (region !== get().region) set({ region });
      },
      resetRegion: () => set({ region: '' }),
    }),
    { name: 'aws-region', storage: deviceStorage() },
  ),
);
