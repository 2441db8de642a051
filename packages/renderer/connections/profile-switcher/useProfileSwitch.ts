import { messageOf } from '../../messageOf.ts';
import { useToast } from '../../ui/index.ts';
import type { SwitchResult } from '../session/switchToSavedAccount.ts';

/** Told with true before the session changes, which it can prevent by answering false; told with false when that is over. */
export type ProfileSwitchHook = (begins: boolean) => unknown;

/** Runs a switch to another identity between the two calls of the hook, and says why it failed. */
export function useProfileSwitch(
  hook: ProfileSwitchHook = () => {},
): (switchTo: () => Promise<SwitchResult>) => Promise<void> {
  const { push } = useToast();
  return async (switchTo) => {
    if ((await hook(true)) === false) return;
    try {
      const result = await switchTo();
      // A sign-in dialog that has opened says enough.
      if (!result.success && !result.reauthenticationRequired)
        push({
          variant: 'error',
          title: 'Switch failed',
          message: result.error || 'Could not switch account.',
        });
    } catch (error) {
      const message = messageOf(error, 'Unexpected error switching account.');
      push({ variant: 'error', title: 'Switch error', message });
    } finally {
      setTimeout(() => hook(false), 300);
    }
  };
}
