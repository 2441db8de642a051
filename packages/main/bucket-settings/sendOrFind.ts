import { attemptsOf, isPreconditionFailedError } from '../awsErrors.ts';

/**
 * Sends a change. When that fails after more than one try, an earlier one may have got through and only its answer was
 * lost: what `find` says of the change then counts, if it finds it made.
 */
export async function sendOrFind<Made>(
  send: () => Promise<Made>,
  find: () => Promise<Made | undefined>,
): Promise<Made> {
  try {
    return await send();
  } catch (error) {
    // Once the object is another one, looking tells nothing of the one before.
    if (attemptsOf(error) === 1 || isPreconditionFailedError(error)) throw error;
    const made = await find().catch(() => undefined);
    if (!made) throw error;
    return made;
  }
}
