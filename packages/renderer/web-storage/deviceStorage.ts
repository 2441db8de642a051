import { createJSONStorage } from 'zustand/middleware';

/** Keeps a text on this device for the next start. Where there is no room for it, the window goes on without. */
export function keepOnDevice(name: string, text: string): void {
  try {
    localStorage.setItem(name, text);
  } catch (error) {
    console.warn(`"${name}" could not be kept on this device:`, error);
  }
}

/** The same for a store of the window. */
export const deviceStorage = <State>() =>
  createJSONStorage<State>(() => ({
    getItem: (name) => localStorage.getItem(name),
    setItem: keepOnDevice,
    removeItem: (name) => localStorage.removeItem(name),
  }));
