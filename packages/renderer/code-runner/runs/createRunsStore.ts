import { createStore } from 'zustand';
import { connectionKey, credentialsStore } from '../../connections/index.ts';
import { lastStates } from './lastStates.ts';

/** How a run has ended, as far as all kinds of runs tell it. */
export interface RunResult {
  success: boolean;
  output?: string | undefined;
  /** In place of `output` when that is long. */
  longOutput?: Blob | undefined;
  error?: string | undefined;
}

/** Something that was run, and what came of it. */
export type RunRecord<Input, Result extends RunResult> = Result & {
  input: Input;
  output: string;
  /** When the answer came, in milliseconds since 1970. */
  timestamp: number;
};

export interface Runs<Input, Result extends RunResult> {
  /** What runs now. */
  underWay: Input | undefined;
  /** The oldest first. */
  history: readonly RunRecord<Input, Result>[];
  /** Runs something and keeps the answer, also when its dialog is closed meanwhile. One runs at a time. */
  run(input: Input): Promise<Result>;
  clear(): void;
}

/** What has run for the active connection. It goes with the connection. */
export function createRunsStore<Input, Result extends RunResult>(
  send: (input: Input) => Promise<Result>,
  failure: string,
) {
  const store = createStore<Runs<Input, Result>>()((set, get) => ({
    underWay: undefined,
    history: [],
    async run(input) {
      const connection = connectionKey();
      set({ underWay: input });
      const keep = async ({ longOutput, ...result }: RunResult) => {
        const output = lastStates((await longOutput?.text()) ?? result.output ?? '');
        if (connection !== connectionKey()) return;
        const record = { ...(result as Result), input, output, timestamp: Date.now() };
        set({ history: [...get().history, record] });
      };
      try {
        const result = await send(input);
        await keep(result);
        return result;
      } catch (error) {
        await keep({ success: false, error: (error as Error).message || failure });
        throw error;
      } finally {
        set({ underWay: undefined });
      }
    },
    clear: () => set({ history: [] }),
  }));

  let connection = connectionKey();
  credentialsStore.subscribe(() => {
    if (connection === connectionKey()) return;
    connection = connectionKey();
    store.getState().clear();
  });
  return store;
}
