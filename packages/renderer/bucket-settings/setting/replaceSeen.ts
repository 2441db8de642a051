import { RequestFailure } from '../../answers/answerOf.ts';
import { askToConfirm } from '../../ui/index.ts';

interface Replacement<Value> {
  /** As in "bucket policy of photos". */
  name: string;
  /** What there was when the user began. */
  seen: Value;
  /** Fails with "SettingsChanged" where that is something else by now. */
  send: (seen: Value) => Promise<unknown>;
  readAgain: (error: Error) => Promise<Value>;
  /** Tells the user what it says, line by line. */
  describe: (value: Value) => string;
}

/**
 * Sends a change of what the user has seen. Where others have made something else of it meanwhile, shows that, and asks before
 * it is lost. Answers whether the change was made.
 */
export async function replaceSeen<Value>({
  name,
  seen,
  send,
  readAgain,
  describe,
}: Replacement<Value>): Promise<boolean> {
  for (let known = seen; ; ) {
    try {
      await send(known);
      return true;
    } catch (error) {
      if (!(error instanceof RequestFailure) || error.code !== 'SettingsChanged') throw error;
      known = await readAgain(error);
      const isReplacing = await askToConfirm({
        title: 'Replace what others have changed?',
        message: `The ${name} was changed elsewhere since you saw it. This is what it says now, and what your change would undo.`,
        details: describe(known) || 'None',
        confirmLabel: 'Replace it',
      });
      if (!isReplacing) return false;
    }
  }
}
