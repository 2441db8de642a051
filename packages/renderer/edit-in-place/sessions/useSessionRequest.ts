import { messageOf } from '../../answers/messageOf.ts';
import { useChange } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';
import { editInPlaceStore } from '../editInPlaceStore.ts';
import { readingTime } from '../readingTime.ts';

/** Sends what the user asks of a session. Why that could not be done is told once: here, or by the session's event. */
export function useSessionRequest<Input extends { sessionId: string }>(
  request: (input: Input) => Promise<object>,
  failureTitle: string,
) {
  const { push } = useToast();
  const send = useChange({ request });
  return async (input: Input): Promise<void> => {
    try {
      await send(input);
    } catch (error) {
      const message = messageOf(error, 'Try again.');
      const session = editInPlaceStore.getState().sessions.find(({ id }) => id === input.sessionId);
      if (session?.lastError !== message)
        push({ variant: 'error', title: failureTitle, message, duration: readingTime(message) });
    }
  };
}

/** Goes on with a session that is paused or has failed, and sends what is not in the bucket yet. */
export function useResumeEditSession() {
  const resume = useSessionRequest(
    (input: { sessionId: string }) => api.editInPlaceResume(input),
    "Couldn't resume editing",
  );
  return (sessionId: string) => resume({ sessionId });
}
