import type { BillableOperationRequest } from '../cost/index.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../requests/index.ts';
import { useReadOnlyRefusal } from '../workbench/index.ts';
import { failureNotice, type TwoPanes } from './paneState.ts';

interface Step {
  /** The costs and permissions that the user is asked to accept first. */
  review: BillableOperationRequest;
  run: () => Promise<void>;
  /** It changes a bucket, which a read-only profile refuses. */
  changes?: true;
}

/** Runs one step of the dialog at a time, once it was reviewed, and tells why it has failed. */
export function useReviewed({ tell }: TwoPanes) {
  const change = useChange({
    request: ({ run }: Step) => run(),
    review: ({ review }) => review,
    name: 'This',
  });
  const refusal = useReadOnlyRefusal();
  return useSingleFlight(async (step: Step) => {
    if (step.changes && refusal)
      return tell({ variant: 'danger', message: `${refusal.title}. ${refusal.message}` });
    try {
      await change(step);
    } catch (error) {
      if (!(error instanceof ReviewDeclined)) tell(failureNotice(error));
    }
  });
}
