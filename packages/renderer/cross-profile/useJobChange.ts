import type { QueryKey } from '@tanstack/react-query';
import { messageOf } from '../answers/messageOf.ts';
import { useChange, useSingleFlight } from '../requests/index.ts';
import { useToast } from '../ui/index.ts';

/** Changes jobs or what starts them, once at a time, says why if that was refused, and reads them again either way. */
export function useJobChange(...touches: QueryKey[]) {
  const { push } = useToast();
  const change = useChange({
    request: (send: () => Promise<unknown>) => send(),
    reason: 'Unknown error',
    touches: () => touches,
  });
  return useSingleFlight(async (send: () => Promise<unknown>, failureTitle: string) => {
    try {
      await change(send);
    } catch (error) {
      const message = messageOf(error, 'Unknown error');
      push({ variant: 'error', title: failureTitle, message, duration: 10_000 });
    }
  });
}
