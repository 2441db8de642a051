import { attemptsOf, extractAwsErrorCode, httpStatusOf } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';

/**
 * Sends a change whose answer may get lost: the client's second try is refused then, as what it asks for is there already.
 * `look` finds that, or nothing.
 */
export async function sendOrLook<Made>(
  send: () => Promise<Made>,
  look: () => Promise<Made | undefined>,
): Promise<Made> {
  try {
    return await send();
  } catch (error) {
    const isRefused = httpStatusOf(error) !== undefined && attemptsOf(error) === 1;
    if (isRefused) throw error;
    const made = await look().catch(() => {
      const advice = 'The change may have been made all the same. Look at CloudFront before you try again.';
      throw codedError(extractAwsErrorCode(error), `${messageOf(error)} ${advice}`);
    });
    if (!made) throw error;
    return made;
  }
}
