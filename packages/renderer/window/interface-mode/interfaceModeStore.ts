import { createStore, useStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { deviceStorage } from '../../web-storage/deviceStorage.ts';
import type { Area, UseCaseId } from '../catalog/catalogEntry.ts';
import { type InterfaceModeRecord, mergeStoredInterfaceMode } from '../catalog/interfaceModeRecord.ts';
import { type FirstRunBuild, readFirstRunBuild, writeFirstRunBuild } from './firstRunBuild.ts';
import { defaultUseCases } from './useCaseOptions.ts';
import { isAreaVisible } from './visibility.ts';

const key = 'mirelo:interface-mode';

interface InterfaceModeState extends InterfaceModeRecord {
  pickerOpen: boolean;
  firstRunBuild: FirstRunBuild | undefined;
  /** Takes what the user chose in the picker. */
  applySelection(selection: { useCases: readonly UseCaseId[]; showEverything: boolean }): void;
  openPicker(): void;
  /** Closes the picker. On the first run that means to take the default. */
  closePicker(): void;
  showEverything(): void;
  enableEssentials(): void;
  /** Shows one more area from now on. */
  revealArea(area: UseCaseId): void;
  /** Spares the picker to whoever used the program before it had one, and keeps everything in sight. */
  reconcileWithExistingProfiles(hasProfiles: boolean): void;
  /** Keeps which version the first run of a new installation had. */
  recordFirstRunBuild(hasProfiles: boolean, version: string): void;
}

const orDefault = (useCases: readonly UseCaseId[]) => (useCases.length > 0 ? useCases : defaultUseCases);

/** Makes the store from what is kept on this device. */
export function createInterfaceModeStore() {
  const fresh = !isStored();
  let recorded = false;

  return createStore<InterfaceModeState>()(
    persist(
      (set, get) => ({
        mode: 'essentials',
        useCases: defaultUseCases,
        alwaysShow: [],
        firstRunComplete: false,
        origin: 'new-install',
        pickerOpen: false,
        firstRunBuild: readFirstRunBuild(),

        applySelection: ({ useCases, showEverything }) =>
          set({
            mode: showEverything ? 'everything' : 'essentials',
            useCases: orDefault([...new Set(useCases)]),
            alwaysShow: [],
            firstRunComplete: true,
            pickerOpen: false,
          }),
        openPicker: () => set({ pickerOpen: true }),
        closePicker() {
          if (get().firstRunComplete) set({ pickerOpen: false });
          else get().applySelection({ useCases: defaultUseCases, showEverything: false });
        },
        showEverything: () => set({ mode: 'everything', firstRunComplete: true }),
        enableEssentials: () =>
          set({ mode: 'essentials', useCases: orDefault(get().useCases), firstRunComplete: true }),
        revealArea(area) {
          const { useCases, alwaysShow } = get();
          if (![...useCases, ...alwaysShow].includes(area)) set({ alwaysShow: [...alwaysShow, area] });
        },
        reconcileWithExistingProfiles(hasProfiles) {
          const { origin, firstRunComplete, pickerOpen } = get();
          if (!hasProfiles || !fresh || origin !== 'new-install' || firstRunComplete || pickerOpen) return;
          set({ mode: 'everything', useCases: defaultUseCases, firstRunComplete: true, origin: 'upgrade' });
        },
        recordFirstRunBuild(hasProfiles, version) {
          if (recorded) return;
          recorded = true;
          if (!fresh || hasProfiles || get().origin !== 'new-install' || get().firstRunBuild) return;
          const firstRunBuild = { version: version.trim() || 'unknown', at: Date.now() };
          writeFirstRunBuild(firstRunBuild);
          set({ firstRunBuild });
        },
      }),
      {
        name: key,
        storage: deviceStorage(),
        version: 1,
        partialize: ({ mode, useCases, alwaysShow, firstRunComplete, origin }) => ({
          mode,
          useCases,
          alwaysShow,
          firstRunComplete,
          origin,
        }),
        merge: (stored, current) => ({ ...current, ...mergeStoredInterfaceMode(stored, current) }),
      },
    ),
  );
}

function isStored(): boolean {
  try {
    return localStorage.getItem(key) !== null;
  } catch {
    return false;
  }
}

/** How much of the program the window shows, and what the user works with. */
export const interfaceModeStore = createInterfaceModeStore();

/** Whether the window shows what belongs to this area; the component follows when that changes. */
export function useAreaVisible(area: Area): boolean {
  return useStore(interfaceModeStore, (state) => isAreaVisible(state, area));
}
