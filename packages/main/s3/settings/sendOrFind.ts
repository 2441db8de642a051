import { attemptsOf, httpStatusOf, isPreconditionFailedError } from '../../errors/awsErrors.ts';

/**
 * Sends a change. One that fails may have been made all the same, as answers get lost: where it `isMade`, that is no
 * failure, but there is no answer either.
 */
export async function sendOrFind<Reply>(
  send: () => Promise<Reply>,
  isMade: () => Promise<boolean>,
): Promise<Reply | undefined> {
  try {
    return await send();
  } catch (error) {
    const isRefused = httpStatusOf(error) !== undefined && attemptsOf(error) === 1;
    // Once the object is another one, looking tells nothing of the one before.
    if (isRefused || isPreconditionFailedError(error) || !(await isMade().catch(() => false))) throw error;
    return undefined;
  }
}
