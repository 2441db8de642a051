import { useRef, useState } from 'react';
import { explainFailure } from '../../failures/index.ts';
import { type ToastRequest, useToast } from '../../ui/index.ts';

/** Runs actions side by side, each of them once at a time, and tells the user how they ended. */
export function useActions() {
  const { push } = useToast();
  const current = useRef(new Set<string>());
  const [running, setRunning] = useState<ReadonlySet<string>>(new Set());
  const show = () => setRunning(new Set(current.current));

  return {
    isBusy: running.size > 0,
    isRunning: (name: string) => running.has(name),
    /** `failureTitle` heads the notice when it fails. */
    async run(name: string, failureTitle: string, action: () => Promise<ToastRequest | undefined>) {
      if (current.current.has(name)) return;
      current.current.add(name);
      show();
      try {
        const outcome = await action();
        if (outcome) push({ variant: 'success', ...outcome });
      } catch (error) {
        push({ variant: 'error', title: failureTitle, message: explainFailure(error) });
      } finally {
        current.current.delete(name);
        show();
      }
    },
  };
}

export type Actions = ReturnType<typeof useActions>;
