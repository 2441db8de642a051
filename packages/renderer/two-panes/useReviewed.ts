import type { BillableOperationRequest } from '../cost/index.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../requests/index.ts';
import { failureNotice, type TwoPanes } from './paneState.ts';

interface Step {
  /** The costs and permissions that the user is asked to accept first. */
  review: BillableOperationRequest;
  run: () => Promise<void>;
}

/** Runs one step of the dialog at a time, once it was reviewed, and tells why it has failed. */
export function useReviewed({ tell }: TwoPanes) {
  const change = useChange({
    request: ({ run }: Step) => run(),
    review: ({ review }) => review,
    name: 'This',
  });
  return useSingleFlight(async (step: Step) => {
    try {
      await change(step);
    } catch (error) {
      if (!(error instanceof ReviewDeclined)) tell(failureNotice(error));
    }
  });
}
