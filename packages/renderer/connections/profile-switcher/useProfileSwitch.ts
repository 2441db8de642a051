import { messageOf } from '../../answers/messageOf.ts';
import { useToast } from '../../ui/index.ts';
import type { SwitchResult } from '../session/switchToSavedAccount.ts';

/** Told with true before the session changes, which it can prevent by answering false; told with false when that is over. */
export type ProfileSwitchHook = (begins: boolean) => unknown;

const englishTexts = {
  refused: 'Switch failed',
  refusedOtherwise: 'Could not switch account.',
  failed: 'Switch error',
  failedOtherwise: 'Unexpected error switching account.',
};

/**
 * Runs a switch to another identity between the two calls of the hook. Answers whether it was done; if not, the user
 * knows why.
 */
export function useProfileSwitch(
  hook: ProfileSwitchHook = () => {},
  texts = englishTexts,
): (switchTo: () => Promise<SwitchResult>) => Promise<boolean> {
  const { push } = useToast();
  return async (switchTo) => {
    if ((await hook(true)) === false) return false;
    try {
      const result = await switchTo();
      // A sign-in dialog that has opened says enough.
      if (!result.success && !result.reauthenticationRequired)
        push({
          variant: 'error',
          title: texts.refused,
          message: result.error || texts.refusedOtherwise,
        });
      return result.success;
    } catch (error) {
      push({ variant: 'error', title: texts.failed, message: messageOf(error, texts.failedOtherwise) });
      return false;
    } finally {
      setTimeout(() => hook(false), 300);
    }
  };
}
