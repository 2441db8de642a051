import { attemptsOf, isPreconditionFailedError } from '../awsErrors.ts';

/**
 * Sends a change. One that fails after more than one try may have been made by an earlier one, whose answer was lost:
 * where it `isMade`, that is no failure, but there is no answer either.
 */
export async function sendOrFind<Reply>(
  send: () => Promise<Reply>,
  isMade: () => Promise<boolean>,
): Promise<Reply | undefined> {
  try {
    return await send();
  } catch (error) {
    // Once the object is another one, looking tells nothing of the one before.
    const isSure = attemptsOf(error) === 1 || isPreconditionFailedError(error);
    if (isSure || !(await isMade().catch(() => false))) throw error;
    return undefined;
  }
}
