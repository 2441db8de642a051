import { createStore } from 'zustand';

interface CliDialogState {
  open: boolean;
  /** The command that the terminal starts with, typed but not run. */
  prefilledCommand: string | undefined;
  openCLI(command?: string): void;
  closeCLI(): void;
}

/** Whether the AWS CLI terminal shows. */
export const cliDialogStore = createStore<CliDialogState>()((set) => ({
  open: false,
  prefilledCommand: undefined,
  openCLI: (prefilledCommand) => set({ open: true, prefilledCommand }),
  closeCLI: () => set({ open: false, prefilledCommand: undefined }),
}));
