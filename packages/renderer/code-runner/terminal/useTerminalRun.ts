import { useStore } from 'zustand';
import { useToast } from '../../ui/index.ts';
import { cliRunsStore } from './cliRunsStore.ts';

/** Whether it is a command, and not a comment that says what is missing. */
export function canRun(command: string): boolean {
  return command.trim() !== '' && !command.startsWith('#');
}

/** Runs commands, and tells how they end, also when the terminal is closed by then. */
export function useTerminalRun() {
  const { push } = useToast();
  const isRunning = useStore(cliRunsStore, (runs) => runs.isRunning);

  const runTerminalCommand = async (command: string) => {
    const { isRunning: isBusy, run } = cliRunsStore.getState();
    if (isBusy) return;
    try {
      const { success, error } = await run(command.trim());
      if (success)
        push({ variant: 'success', title: 'Command Executed', message: 'Command executed successfully.' });
      else push({ variant: 'error', title: 'Command Failed', message: error || 'Command execution failed.' });
    } catch (failure) {
      const message = (failure as Error).message || 'An error occurred while executing the command.';
      push({ variant: 'error', title: 'Execution Error', message });
    }
  };
  return { isRunning, runTerminalCommand };
}
