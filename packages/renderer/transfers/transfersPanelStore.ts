import { createStore } from 'zustand';

/** How many rows of the Transfers panel run, want the user, wait for him and are finished. */
interface TransfersSummary {
  active: number;
  attention: number;
  paused: number;
  done: number;
}

interface TransfersPanelState {
  open: boolean;
  summary: TransfersSummary;
  setOpen: (open: boolean) => void;
}

/** The Transfers panel, as the rest of the window sees it. */
export const transfersPanelStore = createStore<TransfersPanelState>()((set) => ({
  open: false,
  summary: { active: 0, attention: 0, paused: 0, done: 0 },
  setOpen: (open) => set({ open }),
}));
