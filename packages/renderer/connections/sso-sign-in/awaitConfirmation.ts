import type { SsoTokenData } from '@corvane/bridge/sign-in/identityCenter.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { pause } from '../browser-sign-in/useAttempts.ts';

type Reply = { success: true; tokenData: SsoTokenData } | { success: false; error: string };

/**
 * Asks every five seconds whether the user has confirmed a sign-in in the browser, until that is decided. When the
 * signal is aborted before, it cancels the sign-in and answers nothing.
 */
export async function awaitConfirmation(deviceCode: string, signal: AbortSignal): Promise<Reply | undefined> {
  const cancel = () => void api.cancelSSOAuth({ deviceCode }).catch(() => {});
  if (signal.aborted) cancel();
  signal.addEventListener('abort', cancel);
  console.info('SSOOnboardingModal: Starting polling...');
  try {
    while (true) {
      await pause(5000, signal);
      if (signal.aborted) return undefined;
      const reply = await ask(deviceCode);
      if (signal.aborted) return undefined;
      if (reply.success || !['AUTHORIZATION_PENDING', 'SLOW_DOWN'].includes(reply.error)) return reply;
    }
  } finally {
    signal.removeEventListener('abort', cancel);
  }
}

async function ask(deviceCode: string): Promise<Reply> {
  try {
    return await api.pollSSOToken({ deviceCode });
  } catch (error) {
    console.error('SSOOnboardingModal: Polling error:', error);
    return { success: false, error: messageOf(error, '') };
  }
}
