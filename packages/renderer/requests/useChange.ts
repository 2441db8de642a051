import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { type Answer, answerOf, type Reason } from '../answerOf.ts';
import { connectionKey, expectConnection } from '../connections/index.ts';
import { type BillableOperationRequest, useBillableOperation } from '../cost/index.ts';

/** Sends one of several requests that make up a change: none goes to a connection that is in use by then. */
type Send = <Reply>(request: () => Promise<Reply>) => Promise<Answer<Reply>>;

interface CommonChange<Input, Reply> {
  /** A change of several steps sends each with `send`; the user reviews them all at once. */
  request: (input: Input, send: Send) => Promise<Reply>;
  reason?: Reason<Reply>;
  /** What the cache holds of what is changed, by the beginnings of its keys. It is read again, whatever became of the change. */
  touches?: (input: Input) => QueryKey[];
  /** Shows a change that was made in the cache itself, in place of reading it again. */
  show?: (answer: Answer<Reply>, input: Input) => void | Promise<void>;
}

type Change<Input, Reply> = CommonChange<Input, Reply> &
  (
    | {
        /** What costs and permissions the user is asked to accept first. */
        review: (input: Input) => BillableOperationRequest;
        /** What he declines then, as in "Rename". */
        name: string;
      }
    | { review?: undefined; name?: undefined }
  );

/**
 * Sends what the user asks for, once: after the review if there is one, and only while the same connection is in use.
 * A read that costs money goes this way too. Fails with a `RequestFailure` when it was refused, and with another error
 * when nothing was sent or no answer came.
 */
export function useChange<Input, Reply>({
  request,
  reason,
  review,
  name,
  touches,
  show,
}: Change<Input, Reply>): (input: Input) => Promise<Answer<Reply>> {
  const queryClient = useQueryClient();
  const confirm = useBillableOperation();
  return async (input) => {
    const connection = connectionKey();
    const send: Send = async (step) => {
      await expectConnection(connection);
      return answerOf(step());
    };
    if (review && !(await confirm(review(input))))
      throw new Error(`${name} canceled during cost and permission review`);
    await expectConnection(connection);

    let isShown = false;
    try {
      const answer = await answerOf(request(input, send), reason);
      if (show && connectionKey() === connection) {
        await show(answer, input);
        isShown = true;
      }
      return answer;
    } finally {
      // It may have been done all the same, or in part.
      if (!isShown)
        for (const queryKey of touches?.(input) ?? []) void queryClient.invalidateQueries({ queryKey });
    }
  };
}
