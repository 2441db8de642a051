import { messageOf } from '../../answers/messageOf.ts';
import { useToast } from '../../ui/index.ts';
import type { SwitchResult } from '../session/switchToSavedAccount.ts';

const englishTexts = {
  refused: 'Switch failed',
  refusedOtherwise: 'Could not switch account.',
  failed: 'Switch error',
  failedOtherwise: 'Unexpected error switching account.',
};

/** Runs a switch to another account. Answers whether it was done; if not, the user knows why. */
export function useProfileSwitch(
  texts = englishTexts,
): (switchTo: () => Promise<SwitchResult>) => Promise<boolean> {
  const { push } = useToast();
  return async (switchTo) => {
    try {
      const result = await switchTo();
      // A sign-in dialog that has opened says enough.
      if (!result.success && !result.hasStayed && !result.reauthenticationRequired)
        push({
          variant: 'error',
          title: texts.refused,
          message: result.error || texts.refusedOtherwise,
        });
      return result.success;
    } catch (error) {
      push({ variant: 'error', title: texts.failed, message: messageOf(error, texts.failedOtherwise) });
      return false;
    }
  };
}
