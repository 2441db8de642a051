import { type StoreApi, useStore } from 'zustand';
import { type ToastRequest, useToast } from '../../ui/index.ts';
import type { RunResult, Runs } from './createRunsStore.ts';

interface Notices<Result> {
  succeeded: (result: Result) => Pick<ToastRequest, 'title' | 'message'>;
  failedTitle: string;
  /** For a failure without a reason. */
  failed: string;
}

/** Runs something in a store, and tells how it ends, also when its dialog is closed by then. */
export function useRun<Input, Result extends RunResult>(
  store: StoreApi<Runs<Input, Result>>,
  { succeeded, failedTitle, failed }: Notices<Result>,
) {
  const { push } = useToast();
  const isRunning = useStore(store, ({ underWay }) => underWay !== undefined);
  const run = async (input: Input) => {
    if (store.getState().underWay !== undefined) return;
    try {
      const result = await store.getState().run(input);
      if (result.success) push({ variant: 'success', ...succeeded(result) });
      else push({ variant: 'error', title: failedTitle, message: result.error || failed });
    } catch (failure) {
      push({ variant: 'error', title: 'Execution Error', message: (failure as Error).message || failed });
    }
  };
  return { isRunning, run };
}
