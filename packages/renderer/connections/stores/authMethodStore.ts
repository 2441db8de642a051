import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { deviceStorage } from '../../web-storage/deviceStorage.ts';
import type { AuthMethod } from './savedAccount.ts';

interface AuthMethodState {
  /** Null while nobody is signed in. */
  currentMethod: AuthMethod | null;
  isAuthenticated: boolean;
  setAuthMethod(method: AuthMethod | null): void;
  setAuthenticated(isAuthenticated: boolean): void;
  clearAuth(): void;
}

/** How the user is signed in. */
export const authMethodStore = createStore<AuthMethodState>()(
  persist(
    (set) => ({
      currentMethod: null,
      isAuthenticated: false,
      setAuthMethod: (currentMethod) => set({ currentMethod }),
      setAuthenticated: (isAuthenticated) => set({ isAuthenticated }),
      clearAuth: () => set({ currentMethod: null, isAuthenticated: false }),
    }),
    { name: 'auth-method', storage: deviceStorage() },
  ),
);
