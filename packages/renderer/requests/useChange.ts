import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { type Answer, answerOf, type Reason } from '../answers/answerOf.ts';
import { connectionKey, expectConnection, useConnectionKey } from '../connections/index.ts';
import { type BillableOperationRequest, useBillableOperation } from '../cost/index.ts';

interface Request<Reply, Input> {
  request: (input: Input) => Promise<Reply>;
  reason?: Reason<Reply>;
  /** What the keys of cached answers begin with that may be old afterwards. They are read again, however it ended. */
  touches?: (input: Input) => QueryKey[];
  /** Shows what was done in the cache itself, in place of reading it again. */
  show?: (answer: Answer<Reply>, input: Input) => void | Promise<void>;
}

interface Review<Input> {
  /** The costs and permissions that the user is asked to accept. */
  review: (input: Input) => BillableOperationRequest;
  /** What he declines otherwise, as in "Rename". */
  name: string;
}

/** The user has not accepted what a change costs or needs; nothing was sent. */
export class ReviewDeclined extends Error {
  override readonly name = 'ReviewDeclined';
}

/**
 * Sends what the user asks for, once: after the review if there is one, and only while the connection is in use that
 * the screen was drawn for. A `RequestFailure` tells that it was refused; after any other failure of the request,
 * nobody knows whether it was done. Reads that cost money go this way too, and a change of several steps is a request
 * that uses others of these.
 */
export function useChange<Reply, Input = void>({
  request,
  reason,
  touches,
  show,
  review,
  name,
}: Request<Reply, Input> & (Review<Input> | { review?: undefined; name?: undefined })) {
  const queryClient = useQueryClient();
  const confirm = useBillableOperation();
  const { connection } = useConnectionKey();

  return async (input: Input): Promise<Answer<Reply>> => {
    await expectConnection(connection);
    if (review && !(await confirm(review(input))))
      throw new ReviewDeclined(`${name} canceled during cost and permission review`);
    await expectConnection(connection);

    let isShown = false;
    try {
      const answer = await answerOf(request(input), reason);
      if (show && connectionKey() === connection) {
        await show(answer, input);
        isShown = true;
      }
      return answer;
    } finally {
      if (!isShown)
        for (const queryKey of touches?.(input) ?? []) void queryClient.invalidateQueries({ queryKey });
    }
  };
}
