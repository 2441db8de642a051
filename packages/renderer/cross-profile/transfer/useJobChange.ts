import { messageOf } from '../../messageOf.ts';
import { useChange, useSingleFlight } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';
import { transferJobsKey } from './useTransferJobs.ts';

/** Changes jobs, once at a time, says why if that was refused, and reads them again either way. */
export function useJobChange() {
  const { push } = useToast();
  const change = useChange({
    request: (send: () => Promise<unknown>) => send(),
    reason: 'Unknown error',
    touches: () => [transferJobsKey],
  });
  return useSingleFlight(async (send: () => Promise<unknown>) => {
    try {
      await change(send);
    } catch (error) {
      const message = messageOf(error, 'Unknown error');
      push({ variant: 'error', title: 'Transfer action failed', message, duration: 10_000 });
    }
  });
}
