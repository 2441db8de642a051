import type { CliCommandResult } from '@corvane/bridge/code-runner/requests.ts';
import { createStore } from 'zustand';
import { connectionKey, credentialsStore } from '../../connections/index.ts';
import { lastStates } from './lastStates.ts';

/** A command that was run, and what came of it. */
export interface CliRunRecord {
  command: string;
  output: string;
  error?: string | undefined;
  /** When the answer came, in milliseconds since 1970. */
  timestamp: number;
  success: boolean;
}

interface CliRuns {
  isRunning: boolean;
  /** The oldest first. */
  history: readonly CliRunRecord[];
  /** Runs a command and keeps its answer, also when the terminal is closed meanwhile. One runs at a time. */
  run(command: string): Promise<CliCommandResult>;
  clear(): void;
}

/** What the AWS CLI terminal has run for the active connection. It goes with the connection. */
export const cliRunsStore = createStore<CliRuns>()((set, get) => ({
  isRunning: false,
  history: [],
  async run(command) {
    const connection = connectionKey();
    set({ isRunning: true });
    const keep = ({ output = '', error, success }: CliCommandResult) => {
      if (connection !== connectionKey()) return;
      const record = { command, output: lastStates(output), error, success, timestamp: Date.now() };
      set({ history: [...get().history, record] });
    };
    try {
      const result = await api.executeCLICommand({ command, region: credentialsStore.getState().region });
      keep(result);
      return result;
    } catch (error) {
      keep({ success: false, error: (error as Error).message || 'Failed to execute command' });
      throw error;
    } finally {
      set({ isRunning: false });
    }
  },
  clear: () => set({ history: [] }),
}));

let connection = connectionKey();
credentialsStore.subscribe(() => {
  if (connection === connectionKey()) return;
  connection = connectionKey();
  cliRunsStore.getState().clear();
});
