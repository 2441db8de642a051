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
  /** Tells the user what it says, line by line; nothing where the change undoes nothing of it. */
  describe: (value: Value) => string | undefined;
  /** What becomes of it. */
  action?: 'Replace' | 'Delete';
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
  action = 'Replace',
}: Replacement<Value>): Promise<boolean> {
  for (let known = seen; ; ) {
    try {
      await send(known);
      return true;
    } catch (error) {
      if (!(error instanceof RequestFailure) || error.code !== 'SettingsChanged') throw error;
      known = await readAgain(error);
      const details = describe(known);
      if (details === undefined) continue;
      const isReplacing = await askToConfirm({
        title: `${action} what others have changed?`,
        message: `The ${name} was changed elsewhere since you saw it. This is what it says now, and what your change would undo.`,
        details: details || 'None',
        confirmLabel: `${action} it`,
      });
      if (!isReplacing) return false;
    }
  }
}

type Refetch<Data> = (options: {
  cancelRefetch: boolean;
}) => Promise<{ data?: Data | undefined; error: Error | null }>;

/** What is there after a change was refused, for which it is being read again already. */
export async function readAfterRefusal<Data>(refetch: Refetch<Data>): Promise<Data> {
  const { data, error } = await refetch({ cancelRefetch: false });
  if (error) throw error;
  return data!;
}
