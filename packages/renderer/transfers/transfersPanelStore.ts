import { replaceEqualDeep } from '@tanstack/react-query';
import { createStore } from 'zustand';

/** How many transfers run, want the user, wait for him and are finished. */
export interface TransfersSummary {
  active: number;
  attention: number;
  paused: number;
  done: number;
}

interface TransfersPanelState {
  open: boolean;
  summary: TransfersSummary;
  setOpen: (open: boolean) => void;
  setSummary: (summary: TransfersSummary) => void;
}

/** The Transfers panel, as the rest of the window sees it. */
export const transfersPanelStore = createStore<TransfersPanelState>()((set) => ({
  open: false,
  summary: { active: 0, attention: 0, paused: 0, done: 0 },
  setOpen: (open) => set({ open }),
  // The same counts come every second, and need not draw anything anew.
  setSummary: (summary) => set((state) => ({ summary: replaceEqualDeep(state.summary, summary) })),
}));
