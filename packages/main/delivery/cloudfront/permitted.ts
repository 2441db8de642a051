import { extractAwsErrorCode, isAccessDenied } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';

/** Does something, and names the right that was missing if it was refused. */
export async function permitted<Result>(action: string, work: () => Promise<Result>): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    if (!isAccessDenied(error)) throw error;
    const advice = `Access denied for ${action}. Check the active profile's permissions.`;
    throw codedError(extractAwsErrorCode(error), `${advice} AWS: ${messageOf(error)}`);
  }
}
