import { useState } from 'react';
import { failureTitle } from '../../answers/describeFailure.ts';
import { explainFailure } from '../../failures/index.ts';
import { ReviewDeclined, useSingleFlight } from '../../requests/index.ts';
import { type ToastRequest, useToast } from '../../ui/index.ts';

export interface Refusal {
  /** Heads the notice when the change was refused. */
  title?: string;
  /** What the sign-in needs for it, as in "s3:PutBucketTagging". */
  permission?: string;
  /** Whether somebody who declines the review is told that nothing was done. */
  tellsDeclined?: boolean;
}

/**
 * Changes a setting, once at a time, and tells the user how that ended: what `change` answers, or why it failed, which also
 * is the `problem` until the next try.
 */
export function useSettingChange<Args extends unknown[]>(
  change: (...args: Args) => Promise<ToastRequest | undefined>,
  { title, permission, tellsDeclined = true }: Refusal = {},
) {
  const { push } = useToast();
  const [problem, setProblem] = useState('');
  const { run, isPending } = useSingleFlight(async (...args: Args) => {
    setProblem('');
    try {
      const outcome = await change(...args);
      if (outcome) push({ variant: 'success', ...outcome });
    } catch (error) {
      if (!tellsDeclined && error instanceof ReviewDeclined) return;
      const message = explainFailure(error, undefined, permission);
      setProblem(message);
      // The user may be somewhere else by now.
      push({ variant: 'error', title: failureTitle(error, title), message });
    }
  });
  return { run, isPending, problem, clearProblem: () => setProblem('') };
}
