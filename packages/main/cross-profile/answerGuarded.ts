import type { SavedProfileRefusal } from '@corvane/bridge/cross-profile/transfers.ts';
import { failureOf } from '../requests/answer.ts';

/** The reply with what `work` answers, or with why it failed, and the profile that is read-only where that is the reason. */
export async function answerGuarded<Result extends object>(
  otherwise: string,
  work: () => Result | Promise<Result>,
): Promise<({ success: true } & Result) | SavedProfileRefusal> {
  try {
    return { success: true, ...(await work()) };
  } catch (error) {
    const { profile, role } = error as Partial<SavedProfileRefusal>;
    return { ...failureOf(error, otherwise), profile, role };
  }
}
