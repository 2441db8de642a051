import { useToast } from '../../ui/index.ts';
import { openAuthDoctor } from '../signInRequests.ts';

/** Says what went wrong, and offers to find out why where Auth Doctor can. */
type TellFailure = (title: string, message: string, options?: { offersDoctor?: boolean }) => void;

export function useFailureToast(): TellFailure {
  const { push } = useToast();
  return (title, message, { offersDoctor = false } = {}) =>
    push({
      variant: 'error',
      title,
      message,
      ...(offersDoctor && {
        action: { label: 'Run Auth Doctor', onClick: () => openAuthDoctor({ errorMessage: message }) },
      }),
    });
}
